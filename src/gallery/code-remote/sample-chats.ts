import type { IdeAgentSummary, IdeChatEntry } from "@shared/code-remote/records";

export interface SampleChat {
  readonly summary: Omit<IdeAgentSummary, "file">;
  readonly items: IdeChatEntry[];
  readonly truncated?: boolean;
}

/** The ids of sample media. */
export const SAMPLE_IMAGE = "1".repeat(32);
export const SAMPLE_PHOTO = "2".repeat(32);

const ASK = { id: "ask", label: "Ask each time" };
const EDITS = { id: "edits", label: "Allow edits" };
const PLAN = { id: "plan", label: "Plan only" };
const MODES = [ASK, EDITS, PLAN];

const tool = (name: string, summary?: string, status = "done"): IdeChatEntry => ({ k: "tool", name, summary, status });

export const SAMPLE_CHATS: readonly SampleChat[] = [
  {
    summary: {
      id: "redirect",
      title: "Fix the sign-in redirect",
      status: "running",
      pending: [],
      project: "harbour-web",
      branch: "fix/redirect",
      preview: "Running the tests of the session module",
      mode: EDITS,
      modes: MODES,
    },
    items: [
      { k: "user", text: "After signing in, people land on the start page instead of the page they came from." },
      tool("grep", "returnTo"),
      tool("read", "src/session/redirect.ts"),
      {
        k: "assistant",
        text: "The address is dropped when the session is renewed: `redirect.ts` reads it **after** the cookie was replaced.\n\nI'll keep it with the request instead.",
      },
      {
        k: "todo",
        items: [
          { text: "Find where the address gets lost", done: true },
          { text: "Keep it with the request", done: true },
          { text: "Cover an expired session with a test", done: false },
        ],
      },
      tool("edit", "src/session/redirect.ts"),
      tool("edit", "src/session/renew.ts"),
      tool("bash", "npm test -- session", "failed"),
      tool("edit", "src/session/renew.test.ts"),
      tool("bash", "npm test -- session", "running"),
    ],
  },
  {
    summary: {
      id: "release",
      title: "Write the release notes",
      status: "running",
      attentionReason: "permission",
      pending: [
        {
          id: "write-notes",
          kind: "permission",
          title: "Write a file",
          name: "write",
          summary: "docs/releases/2.4.md",
          description: "The agent wants to create this file with 38 lines.",
          actions: [],
        },
      ],
      project: "harbour-web",
      branch: "main",
      mode: ASK,
      modes: MODES,
    },
    items: [
      { k: "user", text: "Write the notes for 2.4 from the merged changes." },
      tool("bash", "git log --oneline v2.3..main"),
      { k: "assistant", text: "There are 14 changes since 2.3; nine of them matter to users. I'll sort them by area." },
    ],
  },
  {
    summary: {
      id: "migration",
      title: "Plan the database migration",
      status: "running",
      pending: [
        {
          id: "how-to-migrate",
          kind: "question",
          title: "Before I write the migration",
          name: "question",
          actions: [],
          questions: [
            {
              header: "Downtime",
              question: "May the app be read-only while the table is copied?",
              options: [
                { label: "Yes, at night", description: "About four minutes" },
                { label: "No", description: "Copies in the background, which takes an hour" },
              ],
            },
            {
              header: "Keep",
              question: "Which old columns should stay?",
              multiSelect: true,
              options: [{ label: "created_by" }, { label: "legacy_id" }, { label: "notes" }],
            },
          ],
        },
      ],
      project: "ledger-api",
      branch: "migrate-accounts",
      mode: PLAN,
      modes: MODES,
    },
    items: [
      { k: "user", text: "Split the accounts table without losing history." },
      tool("read", "db/schema.sql"),
      { k: "assistant", text: "Two things decide how this can go." },
    ],
  },
  {
    summary: {
      id: "start-page",
      title: "New start page",
      status: "idle",
      pending: [],
      project: "harbour-web",
      branch: "start-page",
      preview: "The new start page is ready to look at.",
      mode: ASK,
      modes: MODES,
    },
    items: [
      { k: "user", text: `Make the start page look like this sketch.\n\n![sketch](ide-media:${SAMPLE_PHOTO})` },
      tool("read", "src/start/page.html"),
      tool("web_search", "accessible hero contrast"),
      tool("write", "/work/harbour/preview/index.html"),
      {
        k: "assistant",
        text: [
          "The new start page is ready to look at. The photo fills the top, and the three cards stack on a phone:",
          `![The new start page](ide-media:${SAMPLE_IMAGE})`,
          "| Part | Before | Now |\n|---|---|---|\n| Size | 840 KB | 190 KB |\n| First paint | 1.9 s | 0.6 s |",
          "What changed is in `/work/harbour/preview/NOTES.md`; the page itself is [index.html](/work/harbour/preview/index.html). It also runs at http://localhost:4321/start.",
        ].join("\n\n"),
      },
      { k: "note", text: "The turn took 2 minutes" },
    ],
  },
  {
    summary: {
      id: "rename",
      title: "Rename the billing module",
      status: "error",
      attentionReason: "error",
      pending: [],
      cwd: "/work/ledger-api",
      mode: ASK,
      modes: [ASK],
    },
    items: [
      { k: "user", text: "Rename billing to invoicing everywhere." },
      ...Array.from({ length: 14 }, (_, index) => tool("edit", `src/invoicing/part-${index + 1}.ts`)),
      { k: "error", text: "The disk is full. Free some space, then send a message to go on." },
    ],
  },
  {
    summary: {
      id: "archive",
      title: "Tidy the archive of old exports",
      status: "closed",
      pending: [],
      project: "tools",
      mode: ASK,
      modes: MODES,
    },
    truncated: true,
    items: Array.from({ length: 120 }, (_, index): IdeChatEntry[] => [
      { k: "user", text: `Sort the exports of week ${index + 1}.` },
      tool("ls", `exports/week-${index + 1}`),
      tool("bash", `mv exports/week-${index + 1}/*.csv archive/`),
      { k: "assistant", text: `Week ${index + 1} is sorted: **${index + 3} files** moved, none lost.` },
    ]).flat(),
  },
  {
    // A chat of an older Orvane Code version, which cannot open files for the phone.
    summary: { id: "older", title: "Update the changelog", status: "idle", pending: [], cwd: "/work/older" },
    items: [
      { k: "user", text: "Add the last release to the changelog." },
      tool("edit", "CHANGELOG.md"),
      { k: "assistant", text: "Added. The file is `/work/older/CHANGELOG.md`." },
    ],
  },
];

/** A page that tries to access what pages from the computer must not reach. The end-to-end test checks the result. */
export const SAMPLE_PAGE = `<!doctype html><html lang="en"><meta name="viewport" content="width=device-width">
<title>Harbour</title><style>body{margin:0;font:16px/1.5 system-ui;color:#16324a;background:#f2f7fa}
header{padding:56px 24px;background:linear-gradient(#12415f,#2c7c9c);color:#fff}h1{margin:0 0 8px;font-size:30px}
section{margin:16px;padding:16px;border-radius:12px;background:#fff}</style>
<header><h1>Harbour</h1>Berths for every boat, booked in a minute.</header>
<section><b>Find a berth</b><br>Free places along the whole coast.</section>
<section id="storage">Storage: not tried</section>
<script>
  document.getElementById("storage").textContent = "Storage: " + localStorage.length + " keys";
</script></html>`;

export const SAMPLE_NOTES = `# The new start page

- The photo loads first, in the size of the screen.
- The cards are *links*, so they work by keyboard.

\`\`\`css
.cards { display: grid; gap: 1rem; }
\`\`\`
`;
