/** The headings of the `help` answer, in display order. */
const HELP_GROUPS = [
  "Files",
  "Commands and pages",
  "Web and apps",
  "Plans and memory",
  "Skills and setup",
  "Conversation",
  "Testing",
] as const;

/** How `help` lists one sentence. */
export interface HelpEntry {
  readonly group: (typeof HELP_GROUPS)[number];
  /** A complete message that the agent understands. */
  readonly example: string;
  readonly description: string;
  /** Also shown in the agent's first answer, which has room for five examples. */
  readonly featured?: true;
}

/** Renders the entries as Markdown: one heading and one table per group. */
export function formatHelp(entries: readonly HelpEntry[]): string {
  return HELP_GROUPS.map((group) => {
    const rows = entries.filter((entry) => entry.group === group).map(formatRow);
    return [`### ${group}\n`, "| Write | What happens |", "| --- | --- |", ...rows].join("\n");
  }).join("\n\n");
}

function formatRow({ example, description }: HelpEntry): string {
  const code = example.includes("`") ? `\`\` ${example} \`\`` : `\`${example}\``;
  return `| ${code.replaceAll("|", "\\|")} | ${description} |`;
}
