import { formatNumber } from "@/lib/language/format-number";

/** The "and N more" line under a truncated list. */
export function MoreLine({ count }: { readonly count: number }) {
  return count > 0 && <p className="text-ink-secondary text-sm">and {formatNumber(count)} more</p>;
}
