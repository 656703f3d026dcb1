import { classNames } from "./class-names";

/** The last characters, which are never cut off: room for an extension and a version or date. */
const ENDING_LENGTH = 9;

export interface FileNameProps {
  readonly name: string;
  readonly className?: string;
}

/** A file name that is truncated in the middle: files often differ only at the end of their names. */
export function FileName({ name, className }: FileNameProps) {
  const characters = [...name];
  return (
    <span dir="auto" className={classNames("flex min-w-0 whitespace-pre", className)}>
      <span className="truncate">{characters.slice(0, -ENDING_LENGTH).join("")}</span>
      <span className="flex-none">{characters.slice(-ENDING_LENGTH).join("")}</span>
    </span>
  );
}
