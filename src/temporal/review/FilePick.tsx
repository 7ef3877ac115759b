import { type ReactNode, useRef } from 'react';

interface FilePickProps {
  accept: string;
  className?: string;
  /** What assistive technology calls the button. */
  name?: string;
  /** … and the hidden chooser. */
  inputName?: string;
  disabled?: boolean;
  onPick: (file: File) => void;
  children: ReactNode;
}

/** A button that asks for a file; the same one can be chosen again. */
export function FilePick({ accept, className, name, inputName, disabled, onPick, children }: FilePickProps) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <button
        type="button"
        className={className}
        aria-label={name}
        disabled={disabled}
        onClick={() => input.current?.click()}
      >
        {children}
      </button>
      <input
        ref={input}
        type="file"
        hidden
        accept={accept}
        aria-label={inputName}
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          target.value = '';
          if (file) onPick(file);
        }}
      />
    </>
  );
}
