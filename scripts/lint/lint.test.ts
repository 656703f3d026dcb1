import { spawnSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";

function reportedSnippets(rule: string, snippets: readonly string[]): string[] {
  const folder = mkdtempSync(join(tmpdir(), "lint-"));
  try {
    const plugin = resolve(import.meta.dirname, `${rule}.grit`);
    writeFileSync(
      join(folder, "biome.json"),
      JSON.stringify({ plugins: [plugin], linter: { rules: { preset: "none" } } }),
    );
    for (const [index, snippet] of snippets.entries()) writeFileSync(join(folder, `${index}.ts`), snippet);
    const parameters = ["lint", "--reporter=json", "--max-diagnostics=none", folder];
    const { stdout } = spawnSync(resolve("node_modules/.bin/biome"), parameters, { cwd: folder, encoding: "utf8" });
    const { diagnostics } = JSON.parse(stdout) as { diagnostics: { location: { path: string } }[] };
    const found = new Set(
      diagnostics.map(({ location }) => Number.parseInt(location.path.split("/").at(-1) ?? "", 10)),
    );
    return snippets.filter((_, index) => found.has(index));
  } finally {
    rmSync(folder, { recursive: true });
  }
}

test("reports each rejection that is swallowed without a reason, and no other", () => {
  const swallowed = [
    "work.catch(() => {});",
    "work?.catch(async () => {});",
    "work.catch(function () {});",
    "work.catch((error) => {});",
    "work.catch((_error) => null);",
    "work.catch(() => ({ sites: [], changedAt: 0 }));",
    "work.catch(() => EMPTY);",
    "work.catch(() => { return []; });",
    "work.catch(ignoreFailure);",
    "work.then(show, () => {});",
    "work.then(show, () => undefined); // the reason is outside",
    "async () => { try { await work; } catch {} };",
    "async () => { try { await work; } catch (error) { return []; } };",
  ];
  const handled = [
    'work.catch(ignored("the next poll reads it again"));',
    "work.catch(() => { /* This runs inside a page, which is closing. */ });",
    "work.catch((error) => ({ ok: false, error }));",
    "work.catch(() => report());",
    "work.catch(() => { hasFailed = true; });",
    'work.catch(() => { throw new Error("Try again."); });',
    "work.catch(report);",
    "work.then(() => true, () => false);",
    "work.then(() => {});",
    "schema.catch([]);",
    "async () => { try { await work; } catch { /* It has ended. */ } };",
    "async () => { try { await work; } catch (error) { return error; } };",
    "() => { try { return JSON.parse(text); } catch { return undefined; } };",
  ];
  expect(reportedSnippets("ignored-rejection", [...swallowed, ...handled])).toEqual(swallowed);
});

test("reports each flag and counter against late responses, and no other", () => {
  const effectSource = (declaration: string, work: string, cleanup: string) =>
    `function useIt() { ${declaration} useEffect(() => { ${work} return () => { ${cleanup} }; }, []); }`;
  const byHand = [
    "let isCurrent = true;",
    effectSource("", "let isOver = false; read().then((value) => isOver || show(value));", "isOver = true;"),
    effectSource("const isMounted = useRef(true);", "void read().then(show);", "isMounted.current = false;"),
    "async () => { const own = ++newest.current; await read(); if (own !== newest.current) return; };",
  ];
  const others = [
    "const isCurrent = order.begin();",
    effectSource("", "let isDrag = false; listen(() => { isDrag = true; });", "isDrag = false;"),
    "function useIt() { useEffect(() => { let isFirst = true; return poll(async () => { await read(); isFirst = false; }); }); }",
    effectSource("const ending = new AbortController();", "read().then((value) => show(value));", "ending.abort();"),
    "async () => { const id = ++lastId; await send(id); };",
  ];
  expect(reportedSnippets("late-response", [...byHand, ...others])).toEqual(byHand);
});
