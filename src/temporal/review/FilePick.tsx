import { type ReactNode, useRef } from 'react';

interface FilePickProps {
  accept: string;
  className?: string;
  /** The button's name for assistive technology. */
  name?: string;
  /** The name of the hidden file input. */
  inputName?: string;
  disabled?: boolean;
  onPick: (file: File) => void;
  children: ReactNode;
}

/** A button that asks for a file. The same file can be chosen twice in a row. */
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
