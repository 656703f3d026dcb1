/** Joins class names, skipping falsy ones: `classNames("row", isOpen && "bg-raised", className)`. */
export function classNames(...names: readonly (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(" ");
}
