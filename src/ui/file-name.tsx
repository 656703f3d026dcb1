import { withoutBidiControls } from "@/lib/text/bidi-controls";
import { classNames } from "./class-names";

/**
 * The final characters, which are never truncated: enough for an extension and a version or date. Letters that change
 * their shape beside others, as in Arabic and Hindi, are left out, because a split word looks misspelled.
 */
const ENDING = /(?:[^\p{M}\p{Lo}]|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]){1,9}$/u;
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
export function FileName({ name: actualName, className }: FileNameProps) {
  const name = withoutBidiControls(actualName);
  if ([...name].length <= SHORT_LENGTH) {
    return (
      <span dir="auto" className={classNames("block min-w-0 truncate whitespace-pre", className)}>
        {name}
      </span>
    );
  }
  const ending = ENDING.exec(name)?.[0] ?? "";
  return (
    <span dir="auto" className={classNames("flex min-w-0 whitespace-pre", className)}>
      <span className="truncate whitespace-pre">{name.slice(0, name.length - ending.length)}</span>
      <span className="flex-none">{ending}</span>
    </span>
  );
}
