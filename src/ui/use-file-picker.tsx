import { type ReactNode, useRef } from "react";

export interface FilePickerOptions {
  /** The `accept` attribute of the file input. */
  readonly accept?: string;
  readonly multiple?: boolean;
}

/** Opens the system's file dialog from any control. Render the returned input, which is hidden. */
export function useFilePicker(
  onPicked: (files: readonly File[]) => void,
  options: FilePickerOptions = {},
): readonly [open: () => void, input: ReactNode] {
  const element = useRef<HTMLInputElement>(null);
  const input = (
    <input
      ref={element}
      type="file"
      hidden
      {...options}
      onChange={({ currentTarget }) => {
        const files = [...(currentTarget.files ?? [])];
        currentTarget.value = ""; // Otherwise picking the same file again fires no event.
        if (files.length > 0) onPicked(files);
      }}
    />
  );
  return [() => element.current?.click(), input];
}
