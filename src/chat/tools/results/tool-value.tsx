import { currentLanguage } from "@/lib/language/translate";
import { FileTypeIcon, LongText } from "@/ui";
import type { Scalar } from "./value-shape";

const WEB_ADDRESS = /^https?:\/\/(?:www\.)?(\S+)$/i;
const FILE_PATH = /^(?:[a-z]:\\|~?\/)(?=.{1,300}$)(?:.*[\\/])?([^\\/]+)$/i;
const ON_ONE_LINE = 160;

/** Renders a scalar according to what it looks like: a boolean, number, long text, URL or file path. */
export function ToolValue({ value }: { readonly value: Scalar }) {
  if (value === undefined || value === null) return <span className="text-ink-secondary">—</span>;
  if (typeof value === "boolean") {
    const look = value ? "bg-success-tint text-success" : "bg-raised text-ink-secondary";
    return <span className={`rounded-full px-2 py-0.5 text-sm ${look}`}>{value ? "Yes" : "No"}</span>;
  }
  if (typeof value === "number") {
    // By default, numbers are rounded to three decimals, so that a small price would show as 0. The 16th digit is often
    // a rounding error, as in 0.30000000000000004.
    const digits = Number.isInteger(value) ? {} : { maximumSignificantDigits: 15 };
    // A thousands separator would make years, postcodes and order numbers wrong.
    const text = value.toLocaleString(currentLanguage(), { ...digits, useGrouping: false });
    return <span className="tabular-nums">{text}</span>;
  }
  if (value.length > ON_ONE_LINE || value.includes("\n")) {
    return <LongText text={value} className="max-h-40 overflow-y-auto font-sans" />;
  }
  const address = WEB_ADDRESS.exec(value)?.[1];
  if (address) {
    return (
      <span title={value} className="text-accent-text [overflow-wrap:anywhere]">
        {address}
      </span>
    );
  }
  const fileName = FILE_PATH.exec(value)?.[1];
  if (!fileName) return <span className="wrap-break-word">{value}</span>;
  return (
    <span title={value} className="inline-flex max-w-full items-center gap-1.5">
      <FileTypeIcon name={fileName} className="size-3.5" />
      <span className="truncate">{fileName}</span>
    </span>
  );
}
