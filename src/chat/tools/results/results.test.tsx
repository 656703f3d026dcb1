import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import type { ToolCall } from "@/lib/records/tool-call";
import { parseSearchResults } from "@/lib/tools/search-results";
import { toolCallSummary } from "@/lib/tools/tool-label";
import { CallDetails } from "../call-details";
import { PlainCall } from "../plain-call";
import { toolResultView } from "./tool-result-view";
import { humanizeKey, shapeOf } from "./value-shape";

/** Renders a call's result view and returns its test id and text. */
function renderResult(call: ToolCall): { readonly view?: string; readonly words: string } {
  const element = toolResultView(call);
  if (!element) return { words: "" };
  const markup = renderToStaticMarkup(element);
  return { view: /tool-view-\w+/.exec(markup)?.[0], words: markup.replace(/<[^>]*>/g, " ").replace(/\s+/g, " ") };
}

const numberedLines = (count: number) => Array.from({ length: count }, (_, index) => `line ${index + 1}`);
const numbered = numberedLines(20).map((line, index) => `${index + 1}| ${line}`);
const connector = (action: string, args: object) => JSON.stringify({ connector: "my-computer", action, args });

test.each<[ToolCall, string, string | RegExp]>([
  [{ name: "list", output: "/workspace/a\n  b.txt\n  c/\n    deep.txt" }, "tool-view-folder", /a c b\.txt (?!.*deep)/],
  [{ name: "list", output: "/workspace/a" }, "tool-view-folder", "This folder is empty."],
  [{ name: "read", summary: "a.txt", output: `<file>\n${numbered.join("\n")}\n</file>` }, "tool-view-read", "20 lines"],
  [{ name: "write", input: "a/b.txt\n\none\n\ntwo" }, "tool-view-wrote", /b\.txt a\/b\.txt Saved \+ one \+ \+ two/],
  [
    { name: "oc-bash", input: "seq 20", output: numberedLines(20).join("\n") },
    "tool-view-terminal",
    /… 6 earlier lines line 7/,
  ],
  [{ name: "web_fetch", summary: "https://www.tea.example/green" }, "tool-view-page", "tea.example /green"],
  [
    { name: "x_connector_call", input: connector("fs.write", { path: "C:\\a.txt" }) },
    "tool-view-wrote",
    "a.txt C:\\a.txt Saved",
  ],
  [
    { name: "x_connector_call", input: connector("fs.read", { path: "a.txt" }), output: '{"content":"one\\ntwo\\n"}' },
    "tool-view-read",
    "2 lines",
  ],
  [
    {
      name: "x_connector_call",
      input: connector("fs.read", { path: "a.png" }),
      output: '{"content":"iVBORw0K","encoding":"base64"}',
    },
    "tool-view-auto",
    "Encoding base64",
  ],
  [{ name: "other", output: '{"data":null}' }, "tool-view-auto", ""],
  [
    { name: "other", output: '{"rate":1.08345,"fee":-0.00042,"total":0.30000000000000004,"order":104532}' },
    "tool-view-auto",
    "Rate 1.08345 Fee -0.00042 Total 0.3 Order 104532",
  ],
])("%j opens as %s", (call, view, words) => {
  const rendered = renderResult({ ok: true, ...call });
  expect(rendered.view).toBe(view);
  expect(rendered.words).toMatch(words);
});

test.each<[string, ToolCall]>([
  ["is running", { name: "bash", input: "ls" }],
  ["read nothing", { name: "read", ok: true }],
  ["returned invalid JSON", { name: "other", ok: true, output: '{"a":' }],
  ["could not read the file", { name: "read", ok: false, output: "There is no a.txt" }],
  ["could not write the file", { name: "write", ok: false, input: "a.txt\n\none" }],
])("a call that %s has no result view", (_, call) => {
  expect(toolResultView(call)).toBeUndefined();
});

test("secrets are masked in a call's raw output, as the line below it says", () => {
  const code = "token = read_token()\nsecret = process.env.S3_SECRET";
  const output = `API_KEY=abcdefgh\n${code}`;
  const markup = renderToStaticMarkup(<PlainCall tool={{ name: "bash", ok: true, output }} />);
  expect(markup).toContain(`API_KEY=«redacted 8 chars»\n${code}`);
});

test.each<ToolCall>([
  { name: "bash", ok: true, input: "sh a\u202efdp.sh", output: "a\u202efdp.sh" },
  { name: "read", ok: true, summary: "a\u202efdp.sh", output: "one" },
  { name: "script", calls: [{ name: "bash", input: "sh a\u202efdp.sh" }] },
])("no invisible character disguises the command or file name of %j", (call) => {
  const shown = `${toolCallSummary(call)} ${renderToStaticMarkup(<CallDetails tool={call} />)}`;
  expect(shown).toContain("afdp.sh");
  expect(shown).not.toContain("\u202e");
});

test("a failure is shown as one, whether the call or its output reports it", () => {
  const answer = JSON.stringify({ ok: false, error: { message: "The disk is full" } });
  const call = { name: "connector_call", ok: true, input: connector("fs.write", { path: "a" }), output: answer };
  expect(renderResult(call)).toMatchObject({
    view: "tool-view-auto",
    words: expect.stringContaining("The disk is full"),
  });
  expect(renderResult({ name: "bash", ok: false, input: "false", output: "" }).words).toContain("failed");
});

test.each([
  ['{"webPages":{"value":[{"name":"Tea","url":"www.tea.example/a"}]}}', { title: "Tea", host: "tea.example" }],
  ['{"data":{"items":[{"id":1},{"link":"https://tea.example"}]}}', { title: "https://tea.example" }],
  ["3 more · Tea time - www.tea.example/a", { title: "Tea time", host: "tea.example" }],
  ["Tea - hot", { title: "Tea - hot", host: "" }],
])("the search output %s is parsed as %o", (output, result) => {
  expect(parseSearchResults({ name: "web_search", output }).results).toEqual([expect.objectContaining(result)]);
});

test("similar records become a table of their shared fields, other lists become cards or chips", () => {
  const rows = ["a", "b", "c"].map((name, count) => ({ id: name, name, count }));
  expect(shapeOf(rows, 0)).toMatchObject({ kind: "table", columns: ["name", "count"] });
  expect(shapeOf([...rows, { name: "d" }], 0).kind).toBe("table");
  expect(shapeOf([...rows, { name: "d", count: { from: 1 } }], 0).kind).toBe("cards");
  expect(shapeOf([1, null, "a"], 0).kind).toBe("chips");
  expect(shapeOf({ traceId: "a", items: rows }, 0)).toMatchObject({ kind: "list", name: "items" });
  expect([humanizeKey("createdAt"), humanizeKey("created_at")]).toEqual(["Created At", "Created at"]);
});

test("a list of records with thousands of fields cannot freeze the app", () => {
  const record = Object.fromEntries(Array.from({ length: 20_000 }, (_, index) => [`field${index}`, index]));
  const before = process.cpuUsage();
  expect(shapeOf([record, ...Array.from({ length: 60_000 }, () => ({}))], 0).kind).toBe("cards");
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(1000);
});

test("deeply nested records and lists are cut off with an ellipsis", () => {
  const nestedObject = (levels: number): unknown => (levels === 0 ? "end" : { in: nestedObject(levels - 1), by: 1 });
  const renderData = (data: unknown) =>
    renderResult({ name: "other", ok: true, output: JSON.stringify({ data }) }).words;
  expect(renderData(nestedObject(4))).toContain("end");
  expect(renderData(nestedObject(5))).toMatch(/In … By/);
  expect(renderData(JSON.parse(`${"[".repeat(150)}{}${"]".repeat(150)}`))).toContain("…");
});
