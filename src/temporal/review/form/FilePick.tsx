import { type ReactNode, useRef } from 'react';
import { HiddenFileField } from '../../../ui/HiddenFileField';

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

/** A button that asks for a file. */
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
      <HiddenFileField ref={input} label={inputName} accept={accept} onPick={onPick} />
    </>
  );
}
