import type { Ref } from 'react';

interface HiddenFileFieldProps {
  /** For the button that opens the device's choice of files with `click()`. */
  ref: Ref<HTMLInputElement>;
  label?: string;
  /** Endings and media types, as the attribute of a file field has them. */
  accept: string;
  onPick: (file: File) => void;
}

/** Takes one file at a time, also the same one twice in a row. */
export function HiddenFileField({ ref, label, accept, onPick }: HiddenFileFieldProps) {
  return (
    <input
      ref={ref}
      type="file"
      hidden
      accept={accept}
      aria-label={label}
      onChange={({ target }) => {
        const [file] = target.files ?? [];
        target.value = '';
        if (file) onPick(file);
      }}
    />
  );
}
