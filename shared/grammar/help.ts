/** The headings of the `help` answer, in display order. */
const HELP_GROUPS = [
  "Files",
  "Commands and pages",
  "Web and apps",
  "Your own computer",
  "Plans and memory",
  "Routines and webhooks",
  "Skills and setup",
  "Conversation",
  "Testing",
] as const;

/** An entry for one sentence in the `help` answer. */
export interface HelpEntry {
  readonly group: (typeof HELP_GROUPS)[number];
  /** A complete message that the agent understands. */
  readonly example: string;
  readonly description: string;
  /** Whether the agent's first answer also lists this example. It has room for five. */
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

/** One message that opens five windows in the Live tab: code, files, terminal, apps and browser. */
export const LIVE_TOUR = [
  "write `shop/index.html`: <h1>Shop</h1><button onclick=\"this.after(' Tea')\">Add</button>",
  "find `*.html`",
  "serve `shop` on port 3000",
  'call `calendar_lookup` with {"events": ["Lunch"]}',
  'browse `localhost:3000` and click "Add"',
].join("\n");
