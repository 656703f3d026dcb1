import type { DesignVersion } from "@shared/bridge/design";
import { expect, test } from "vitest";
import { frame, openTestDesign, text } from "../test-design";
import { copyBoardFromVersion } from "./copy-board";
import { groupVersionsByDay, versionChangeSummary, versionTitle } from "./version-texts";

const NO_CHANGES = { first: false, added: [], edited: [], removed: [], tokens: false, pages: false };
const NOW = new Date(2026, 2, 3, 9).getTime();

test.each([
  [{ first: true }, ["First version"]],
  [{ added: ["Home", "Home", "Pricing"], tokens: true, pages: true }, ["Added Home and Pricing", "Changed the theme"]],
  [{ added: ["Home", "Pricing", "About", "Blog", "Team"] }, ["Added Home, Pricing and 3 more"]],
  [{ edited: ["Home"], removed: ["About"] }, ["Edited Home", "Removed About"]],
  [{ pages: true }, ["Changed the pages"]],
  [{}, ["No board changes"]],
])("sums up %j", (changes, lines) => {
  expect(versionChangeSummary({ ...NO_CHANGES, ...changes })).toEqual(lines);
});

test("lists versions by day", () => {
  const dates = [new Date(2026, 2, 3, 1), new Date(2026, 2, 2, 23), new Date(2026, 1, 25, 9), new Date(2025, 11, 24)];
  const versions = dates.map((date, index): DesignVersion => {
    return { id: `${index}`, at: date.getTime(), kind: "auto", name: null, boards: 1, bytes: 1, changes: NO_CHANGES };
  });
  const labels = groupVersionsByDay(versions, NOW).map(({ label }) => label);
  expect(labels).toEqual(["Today", "Yesterday", expect.stringContaining("Wednesday"), expect.stringContaining("2025")]);
  expect(versionTitle({ kind: "agent", name: null })).toBe("After an agent's turn");
});

test("a board copied from a version keeps its mode and colours, and is no second main component", async () => {
  const { session, files } = await openTestDesign({ home: frame("root") });
  const main = { ...frame("card", [text("label", { color: "var(--color-brand)" })]), component: true, properties: [] };
  const board = { id: "home", name: "Home", x: 5, y: 5, width: 300, height: 200, mode: "dark" };
  let id = "";
  session.document.commit((snapshot) => {
    const copied = copyBoardFromVersion(snapshot, null, board, frame("root", [main]), ":root { --color-brand: #f00 }");
    id = copied.id;
    return copied.snapshot;
  });
  await session.document.flush();
  expect(session.document.get().snapshot?.manifest.pages[0]?.artboards[1]).toEqual({
    ...board,
    id,
    name: "Home (earlier)",
    x: 880,
    y: 0,
  });
  expect(files.get(id)).toContain('"name": "Home (earlier)"');
  expect(files.get(id)).toContain('"color": "#f00"');
  expect(files.get(id)).not.toContain('"component"');
});
