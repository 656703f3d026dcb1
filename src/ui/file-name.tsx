import { classNames } from "./class-names";

/** How many final characters are never truncated: enough for an extension and a version or date. */
const ENDING_LENGTH = 9;
/**
 * Names up to this length always fit, so they are not split: screen readers read the two parts of a split name
 * separately.
 */
const SHORT_LENGTH = 14;

export interface FileNameProps {
  readonly name: string;
  readonly className?: string;
}

/** A file name that is truncated in the middle: files often differ only at the end of their names. */
export function FileName({ name, className }: FileNameProps) {
  const characters = [...name];
  if (characters.length <= SHORT_LENGTH) {
    return (
      <span dir="auto" className={classNames("block min-w-0 truncate whitespace-pre", className)}>
        {name}
      </span>
    );
  }
  return (
    <span dir="auto" className={classNames("flex min-w-0 whitespace-pre", className)}>
      <span className="truncate">{characters.slice(0, -ENDING_LENGTH).join("")}</span>
      <span className="flex-none">{characters.slice(-ENDING_LENGTH).join("")}</span>
    </span>
  );
}
