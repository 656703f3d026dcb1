import { type ReactNode, useState } from "react";
import { classNames } from "./class-names";
import { useFilePicker } from "./use-file-picker";

export interface FileDropZoneProps {
  /** The `accept` attribute of the file picker. Dropped files are not filtered. */
  readonly accept: string;
  readonly disabled?: boolean;
  readonly onFile: (file: File) => void;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A button that opens the file picker and takes one dropped file. */
export function FileDropZone({ accept, disabled = false, onFile, className, children }: FileDropZoneProps) {
  const [openPicker, picker] = useFilePicker(([file]) => file && onFile(file), { accept });
  const [isDraggedOver, setDraggedOver] = useState(false);
  const isHighlighted = isDraggedOver && !disabled;
  return (
    <>
      <button
        type="button"
        disabled={disabled}
        className={classNames(
          "flex w-full flex-col items-center justify-center gap-1.5 rounded-lg border border-dashed p-5 text-center transition-colors disabled:opacity-45",
          isHighlighted ? "border-accent bg-accent-tint" : "enabled:hover:bg-raised",
          className,
        )}
        onClick={openPicker}
        onDragOver={(event) => {
          event.preventDefault();
          setDraggedOver(true);
        }}
        onDragLeave={() => setDraggedOver(false)}
        onDrop={(event) => {
          event.preventDefault(); // otherwise the browser would open the file
          setDraggedOver(false);
          const [file] = event.dataTransfer.files;
          if (file && !disabled) onFile(file);
        }}
      >
        {children}
      </button>
      {picker}
    </>
  );
}
