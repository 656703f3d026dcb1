/** Matches the path of a linked file up to its extension, and a line number or fragment after it. */
const SPACED_PATH_PATTERN =
  /(?<=\]\()(?![<#]|\w+:\/\/)(?:[^()\n<>"]|\([^()\n<>"]*\)){1,300}\.\w{1,8}(?:[:#][\w:.-]{1,60})?(?=\))/g;

/**
 * Wraps the path of a linked file in <…> if it contains spaces, as in `[Report](out/My report.pdf)`. Otherwise,
 * Markdown sees no link.
 */
export function encloseSpacedPaths(text: string): string {
  return text.replace(SPACED_PATH_PATTERN, (path) => (/\S\s+\S/.test(path) ? `<${path}>` : path));
}
