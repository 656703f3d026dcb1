import { capitalize } from "@shared/values/capitalize";

/** Fallback label for an unknown tool: "mcp__files__move-file" becomes "Move file". */
export function toolDisplayName(name: string): string {
  const own = name.replace(/_{2,}/g, "/").split("/").at(-1) ?? "";
  const words = own
    .replace(/[_-]+/g, " ")
    .trim()
    .replace(/^zendrel\b/i, "Orvane");
  return capitalize(words) || name;
}

/**
 * Rebrands built-in skills: "zendrel-web-research deep" becomes "Orvane web research deep". Other names are unchanged.
 */
export function skillDisplayName(name: string): string {
  return name
    .trim()
    .replace(/^zendrel(?=$|[-_\s])/i, "Orvane")
    .replace(/^Orvane[-_]+/, "Orvane ")
    .replace(/^Orvane \S+/, (words) => words.replace(/[-_]+/g, " "));
}

/** A connector's name without the "zendrel" prefix. */
export function visibleConnectorName(name: string): string {
  return /^zendrel$/i.test(name) ? "Orvane" : name.replace(/^zendrel[-_]+(?=\w)/i, "");
}
