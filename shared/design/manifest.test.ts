import { expect, test } from "vitest";
import { allArtboards, nextArtboardPosition, normalizeManifest, parseManifest } from "./manifest";
import { mergeManifests } from "./manifest-merge";
import type { DesignManifest } from "./types";

const design = (pages: Record<string, string[]>) =>
  normalizeManifest({
    pages: Object.entries(pages).map(([id, boards]) => ({ id, artboards: boards.map((board) => ({ id: board })) })),
  });
const outline = ({ pages }: DesignManifest) =>
  Object.fromEntries(pages.map(({ id, artboards }) => [id, artboards.map((board) => board.id)]));

test.each([
  ["{", "design.json is not valid JSON"],
  ["[]", "design.json has no pages"],
  ['{"pages":[{"id":"Not Valid"}]}', "design.json has no pages"],
])("%s fails", (text, message) => {
  expect(() => parseManifest(text)).toThrow(message);
});

test("defaults and clamps a board's entry", () => {
  const board = {
    id: "a",
    x: 12.5,
    y: -12.5,
    width: "100",
    height: 30_000,
    layoutGrid: { columns: { count: 4 }, square: 1 },
    guides: { x: [300, 100.4, 300, "5"] },
    mode: "Dark",
  };
  const manifest = normalizeManifest({ version: 1, pages: [{ id: "p", artboards: [board], start: "other" }] });
  const entry = {
    id: "a",
    name: "a",
    x: 13,
    y: -12,
    width: 1440,
    height: 20_000,
    layoutGrid: { columns: { count: 4, gutter: 20, margin: 0 }, square: 2 },
    guides: { x: [100, 300], y: [] },
  };
  const pages = [{ id: "p", name: "p", artboards: [entry] }];
  expect(manifest).toStrictEqual({ version: 2, name: "Untitled design", pages });
  expect(nextArtboardPosition({ artboards: [entry, { ...entry, x: -2000, y: -40 }] })).toEqual({ x: 1533, y: -40 });
  expect(nextArtboardPosition({ artboards: [entry, { ...entry, x: 198_500 }] })).toEqual({ x: 13, y: 20_068 });
});

test("board ids are unique across pages, and pages past the 500th board stay, empty", () => {
  expect(outline(design({ one: ["a", "a"], two: ["a", "b"] }))).toEqual({ one: ["a"], two: ["b"] });
  const large = design({ one: Array.from({ length: 600 }, (_, index) => `b${index}`), two: ["late"] });
  expect(allArtboards(large)).toHaveLength(500);
  expect(outline(large).two).toEqual([]);
});

test("a merge keeps what the other side added, but does not bring back what we removed", () => {
  const base = design({ one: ["a", "b"], gone: ["c"] });
  const ours = design({ one: ["a", "mine"] });
  const theirs = design({ one: ["a", "b", "new"], gone: ["c"], added: [] });
  expect(outline(mergeManifests(base, ours, theirs))).toEqual({ one: ["a", "mine", "new"], added: [] });
  expect(mergeManifests(base, ours, base)).toBe(ours);
});

test("a merge keeps each side's changes of a board, and ours where both changed the same field", () => {
  const board = (fields: object) => normalizeManifest({ pages: [{ id: "one", artboards: [{ id: "a", ...fields }] }] });
  const base = board({ name: "Home", x: 0, y: 0, mode: "dark" });
  const merged = mergeManifests(
    base,
    board({ name: "Home", x: 5, mode: "dark" }),
    board({ name: "Start", x: 9, y: 7 }),
  );
  expect(merged).toStrictEqual(board({ name: "Start", x: 5, y: 7 }));
});
