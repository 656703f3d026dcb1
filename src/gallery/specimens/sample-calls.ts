import type { ComputerPlace } from "@/lib/records/computer";
import type { ToolCall } from "@/lib/records/tool-call";

const SHOWN_PAGE = `<style>
  main { padding: 20px; display: grid; gap: 12px; }
  section { padding: 16px; border-radius: var(--radius); background: var(--card); border: 1px solid var(--border); }
  button { padding: 8px 14px; border: 0; border-radius: 8px; background: var(--primary); color: var(--primary-foreground); font: inherit; }
  svg { width: 100%; height: 120px; }
</style>
<main>
  <section>
    <h3 style="margin: 0 0 8px">Sold in March</h3>
    <svg viewBox="0 0 120 40" preserveAspectRatio="none">
      <path d="M0 30 20 22 40 26 60 12 80 16 100 6 120 9V40H0Z" fill="var(--chart-1)" opacity=".25" />
      <path d="M0 30 20 22 40 26 60 12 80 16 100 6 120 9" fill="none" stroke="var(--chart-1)" vector-effect="non-scaling-stroke" stroke-width="2" />
    </svg>
  </section>
  <p style="margin: 0"><button onclick="orvane.send('Write the report for March')">Write the report</button>
  <a href="https://example.com/sales">All sales</a></p>
</main>`;

const json = (value: unknown) => JSON.stringify(value, null, 2);
const manyLines = (count: number) => Array.from({ length: count }, (_, index) => `2026-03-${index} paid 1,204.10`);

/** Tool calls in the format of the local platform's agent, plus a few tools that only other platforms have. */
export const SAMPLE_CALLS: Readonly<Record<string, readonly (ToolCall & { readonly place?: ComputerPlace })[]>> = {
  "Files and commands": [
    {
      name: "list",
      spoken: "Listed",
      ok: true,
      summary: "exports",
      input: '{"path":"exports"}',
      output: `/workspace/exports/\n  2026/\n    march.csv\n  march.csv\n  totals.json\n  chart.png\n  report.pdf\n  export.ts\n  notes.md`,
    },
    {
      name: "read",
      spoken: "Read",
      ok: true,
      summary: "exports/march.csv",
      input: '{"filePath":"/workspace/exports/march.csv"}',
      output: `<file>\n${manyLines(10_000)
        .map((line, index) => `${String(index + 1).padStart(5, "0")}| ${line}`)
        .join("\n")}\n</file>`,
    },
    {
      name: "write",
      spoken: "Wrote",
      ok: true,
      summary: "notes.txt",
      input: "notes.txt\n\nMilk and eggs\n\nTea",
      output: "Wrote notes.txt (18 bytes)",
    },
    {
      name: "edit",
      spoken: "Edited",
      ok: true,
      summary: "notes.txt",
      input: '{"filePath":"/workspace/notes.txt","oldString":"Milk","newString":"Oat milk"}',
      output: "Changed 1 place in notes.txt",
    },
    {
      name: "edit",
      spoken: "Edited",
      ok: false,
      summary: "notes.txt",
      input: '{"filePath":"/workspace/notes.txt","oldString":"Bread","newString":"Rolls"}',
      output: "notes.txt doesn't contain that text",
    },
    {
      name: "grep",
      spoken: "Searched",
      ok: true,
      summary: '"tea"',
      input: '{"pattern":"tea","path":"."}',
      output: "notes.txt:3:Tea",
    },
    {
      name: "bash",
      spoken: "Ran command",
      summary: "npm run export -- --month 2026-03",
      input: "npm run export -- --month 2026-03",
    },
    {
      name: "bash",
      spoken: "Ran command",
      ok: true,
      summary: "npm run export -- --month 2026-03",
      input: "npm run export -- --month 2026-03",
      output: manyLines(10_000).join("\n"),
    },
    {
      name: "bash",
      spoken: "Ran command",
      ok: false,
      summary: "node forms.mjs --send 3",
      input: "node forms.mjs --send 3",
      output: "Kessler wants a customer number\nThe command failed with exit code 1",
    },
    {
      name: "execute",
      spoken: "Execute",
      ok: false,
      input: '{"code":"await tools.read({ path })"}',
      output: "The third call failed",
      calls: [
        { name: "files.read", ok: true, input: '{"path":"notes.txt"}' },
        { name: "web_search", input: '{"query":"tea"}' },
        { name: "bash", ok: false, input: '{"command":"false"}' },
      ],
    },
  ],
  "Web and apps": [
    {
      name: "web_search",
      spoken: "Searched the web",
      ok: true,
      summary: "green tea",
      input: '{"query":"green tea"}',
      output: json({
        query: "green tea",
        answer: "Green tea is made from leaves that are not oxidised.",
        results: [
          { title: "Green tea, from leaf to cup", url: "https://www.tea.example/green" },
          { title: "How hot is too hot?", url: "https://kettle.example/temperatures" },
          { title: "A short history", url: "https://history.example/" },
        ],
      }),
    },
    {
      name: "web_fetch",
      spoken: "Read a page",
      ok: true,
      summary: "https://www.tea.example/green/leaf",
      input: '{"url":"https://www.tea.example/green/leaf"}',
      output: json({ url: "https://www.tea.example/green/leaf", title: "Green tea", text: "From leaf to cup" }),
    },
    {
      name: "web_fetch",
      spoken: "Read a page",
      ok: false,
      summary: "https://nowhere.example",
      input: '{"url":"https://nowhere.example"}',
      output: "nowhere.example can't be reached",
    },
    {
      name: "invoice_list",
      spoken: "Invoice list",
      ok: true,
      input: "{}",
      output: json({
        data: [
          {
            id: "1",
            number: "2026-0318",
            customer: "Nordlicht",
            total: 1204.1,
            paid: true,
            link: "https://books.example/318",
          },
          { id: "2", number: "2026-0327", customer: "Feldmann & Co.", total: 388.5, paid: false, link: null },
        ],
      }),
    },
    {
      name: "zendrel_connectors_call",
      spoken: "Used a connector",
      ok: true,
      summary: "calendar · find_events",
      input: json({ connector: "calendar", action: "find_events", args: {} }),
      output: json({
        ok: false,
        error: { message: "The calendar is shared, but only one day of it could be read" },
        createdAt: "2026-03-02",
        attendees: ["Ada", "Bea", "Cy"],
        event: { title: "Month-end", room: { floor: 2, open: true, files: ["/workspace/agenda.md"] }, event_id: "x" },
        days: [
          { day: "Monday", free: { from: 9, to: 12 } },
          { day: "Tuesday", free: null },
        ],
      }),
    },
    {
      name: "connector_call",
      spoken: "Looked in folder",
      ok: true,
      summary: "Documents",
      input: json({ connector: "my-computer", action: "fs.list", args: { path: "C:\\Users\\Mara\\Documents" } }),
      output: json({
        entries: [
          { name: "Taxes", isDirectory: true },
          { name: "letter.docx", isDirectory: false },
        ],
      }),
    },
    { name: "mcp__files__create_issue", ok: true, summary: "Totals drift", input: "not json {", output: '{"broken": ' },
    {
      name: "mcp__browser__navigate",
      spoken: "Opened a page",
      ok: true,
      summary: "https://kessler.example/order",
      place: "browser",
    },
    { name: "click", spoken: "Clicked", ok: true, summary: "at 120, 48", place: "cloud" },
  ],
  "Plans, people and memory": [
    {
      name: "todowrite",
      spoken: "Updated plan",
      ok: true,
      input: json({ todos: [] }),
      output: json([
        { content: "Read the exports", status: "completed" },
        { content: "Compare the totals", status: "in_progress" },
      ]),
    },
    {
      name: "question",
      spoken: "Asked",
      ok: true,
      input: '{"questions":[{"question":"Tea or coffee?"}]}',
      output: "Tea or coffee? tea",
    },
    {
      name: "skill",
      spoken: "Skill",
      ok: true,
      summary: "month-end",
      input: '{"name":"month-end"}',
      output: "# Month-end\nExport, compare, send.",
    },
    {
      name: "send_message",
      spoken: "Send message",
      ok: true,
      summary: "Bea",
      input: '{"to":"Bea","text":"Your turn"}',
      output: "Handed to @Bea",
    },
    {
      name: "edit",
      spoken: "Edited",
      ok: true,
      summary: ".orvane/memory/people/mara.md",
      input: '{"filePath":"/workspace/.zendrel/memory/people/mara.md","oldString":"coffee","newString":"tea"}',
      output: "Changed 1 place",
    },
    {
      name: "task",
      spoken: "Task",
      ok: true,
      summary: "Look through 2025",
      input: '{"background":true,"prompt":"Look through 2025"}',
    },
  ],
  "What comes of a call": [
    {
      name: "bash",
      spoken: "Used Orvane",
      ok: true,
      summary: "connectors connect google_drive",
      input: "zendrel connectors connect google_drive",
      output: "Sign in to connect google_drive: https://google-drive.example/oauth/authorize",
    },
    {
      name: "show",
      spoken: "Showed",
      ok: true,
      summary: "Sales",
      input: json({ livePage: true, type: "html", title: "Sales", content: SHOWN_PAGE }),
      output: "Shown: Sales",
    },
    {
      name: "bash",
      spoken: "Ran command",
      ok: true,
      summary: "node serve.mjs site --port 3000",
      input: "node serve.mjs site --port 3000",
      output: "Serving site at http://localhost:3000/",
      preview: { url: "http://p3000-sample.localhost/", label: "localhost:3000" },
    },
  ],
};
