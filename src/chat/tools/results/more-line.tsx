/** What a shortened list leaves out. */
export function MoreLine({ count }: { readonly count: number }) {
  return count > 0 && <p className="text-ink-secondary text-sm">and {count.toLocaleString()} more</p>;
}
