/** A tool without a label of its own: "mcp__files__move-file" reads "Move file". */
export function toolDisplayName(name: string): string {
  const own = name.replace(/_{2,}/g, "/").split("/").at(-1) ?? "";
  const words = own
    .replace(/[_-]+/g, " ")
    .trim()
    .replace(/^zendrel\b/i, "Orvane");
  return words.charAt(0).toUpperCase() + words.slice(1) || name;
}

/** The maker's own skills: "zendrel-web-research deep" reads "Orvane web research deep". Others keep their name. */
export function skillDisplayName(name: string): string {
  return name
    .trim()
    .replace(/^zendrel(?=$|[-_\s])/i, "Orvane")
    .replace(/^Orvane[-_]+/, "Orvane ")
    .replace(/^Orvane \S+/, (words) => words.replace(/[-_]+/g, " "));
}

/** A connector's name without the maker's word in front. */
export function visibleConnectorName(name: string): string {
  return /^zendrel$/i.test(name) ? "Orvane" : name.replace(/^zendrel[-_]+(?=\w)/i, "");
}
