import type { DesignArtboard, DesignNode, DesignPage } from "@shared/design/types";
import { expect, test } from "vitest";
import { type DesignSnapshot, withManifest, withTree } from "../../model/document/snapshot";
import {
  collectIds,
  descendantsOf,
  findNode,
  moveNode,
  removeNodes,
  setNodeStyle,
  updateNode,
} from "../../model/layer-tree";
import { frame, type Random, seededRandom, text } from "../../test-design";
import { type ReviewChange, reviewChanges } from "./review-changes";
import { turnChanges } from "./turn-changes";
import { undoOneChange } from "./undo-change";
import { cantUndoTurnMessage, undoAgentTurn, withUserEdits } from "./undo-turn";

const boardEntry = (id: string, x = 0): DesignArtboard => ({ id, name: id, x, y: 0, width: 800, height: 600 });
const page = (id: string, boards: readonly string[]): DesignPage => ({
  id,
  name: id,
  artboards: boards.map((board) => boardEntry(board)),
});

function design(pages: readonly DesignPage[]): DesignSnapshot {
  const boards = pages.flatMap(({ artboards }) => artboards);
  return {
    manifest: { version: 2, name: "Shop", pages },
    artboards: new Map(boards.map(({ id }) => [id, frame("root", [frame("card", [text("title"), text("price")])])])),
    errors: new Map(),
    tokens: ":root {}",
  };
}

const treeOf = (snapshot: DesignSnapshot, board: string): DesignNode => {
  const tree = snapshot.artboards.get(board);
  if (!tree) throw new Error(`no board ${board}`);
  return tree;
};
const withLayerColor = (snapshot: DesignSnapshot, board: string, layer: string, color: string) =>
  withTree(snapshot, board, setNodeStyle(treeOf(snapshot, board), layer, { color }));
const withPages = (snapshot: DesignSnapshot, pages: readonly DesignPage[]) =>
  withManifest(snapshot, { ...snapshot.manifest, pages });

test("undoing a turn keeps edits of other boards and refuses, by name, to lose an edit of the same ones", () => {
  const before = design([page("one", ["home", "about", "help"])]);
  const after = withLayerColor(withLayerColor(before, "home", "title", "red"), "about", "card", "red");
  const turn = { before, after };
  expect(turnChanges(turn)).toEqual([
    { id: "home", name: "home › Text", kind: "changed", layers: 1, detail: "color: red" },
    { id: "about", name: "about › Frame", kind: "changed", layers: 1, detail: "color: red" },
  ]);

  const elsewhere = withLayerColor(after, "help", "price", "blue");
  expect(undoAgentTurn(elsewhere, turn)).toEqual({
    ok: true,
    snapshot: withLayerColor(before, "help", "price", "blue"),
  });
  const putBackByHand = withTree(after, "home", treeOf(before, "home"));
  expect(undoAgentTurn(putBackByHand, turn)).toEqual({ ok: true, snapshot: before });

  const edited = withLayerColor(withLayerColor(after, "home", "price", "blue"), "about", "title", "blue");
  expect(undoAgentTurn(edited, turn)).toEqual({ ok: false, changedSince: ["home", "about"] });
  expect(cantUndoTurnMessage(["home", "about"])).toBe(
    `Can't undo this turn: "home" and "about" have changed since. Undo those changes first, or keep this turn.`,
  );
  expect(cantUndoTurnMessage(["home"])).toContain(`"home" has changed since`);
});

test("a turn that only changes settings of a page or board is listed, so that it can be undone", () => {
  const before = design([page("one", ["home"])]);
  const withBoardFields = (fields: Partial<DesignArtboard>) =>
    withPages(before, [{ ...page("one", []), artboards: [{ ...boardEntry("home"), ...fields }] }]);
  const namesOf = (after: DesignSnapshot) => turnChanges({ before, after }).map(({ name }) => name);
  expect(namesOf(withBoardFields({}))).toEqual([]);
  expect(namesOf(withBoardFields({ x: 9 }))).toEqual(["Artboard layout"]);
  expect(namesOf(withBoardFields({ mode: "dark" }))).toEqual(["Page and artboard settings"]);
});

test("what the user edits during a turn stays theirs, also beside a part that both have changed", () => {
  const before = design([page("one", ["home", "about", "help"])]);
  const saved = { ...withLayerColor(before, "home", "title", "red"), tokens: ":root { --agent: 1 }" };
  const edited = withLayerColor(withLayerColor(saved, "about", "title", "blue"), "home", "price", "blue");
  const [first] = edited.manifest.pages;
  const withoutHelp = first ? [{ ...first, artboards: first.artboards.slice(0, 2) }] : [];
  const remaining = new Map([...edited.artboards].filter(([id]) => id !== "help"));
  const latest = { ...withPages({ ...edited, artboards: remaining }, withoutHelp), tokens: ":root { --user: 1 }" };
  const own = withUserEdits(before, { before: saved, after: latest });
  expect([own.tokens, [...own.artboards.keys()], own.manifest.pages]).toEqual([
    ":root {\n  --user: 1;\n}",
    ["home", "about"],
    withoutHelp,
  ]);
  expect(treeOf(own, "home")).toEqual(treeOf(withLayerColor(before, "home", "price", "blue"), "home"));
  expect(treeOf(own, "about")).toEqual(treeOf(latest, "about"));
});

test("what the user hides, locks, renames or overrides on a board that the agent has changed too stays so", () => {
  const start = design([page("one", ["home"])]);
  const withCard = (fields: Partial<DesignNode>, color?: string) => {
    const instance = { instanceOf: "kit/card", ...fields };
    const tree = updateNode(treeOf(start, "home"), "card", (card) => ({ ...card, ...instance }));
    return withTree(start, "home", color ? setNodeStyle(tree, "title", { color }) : tree);
  };
  const edits: readonly Partial<DesignNode>[] = [
    { hidden: true },
    { locked: true },
    { name: "Mine" },
    { props: { Size: "Large" } },
    { overrides: { label: { text: "Mine" } } },
  ];
  for (const edit of edits) {
    const own = withUserEdits(withCard({}), { before: withCard({}, "red"), after: withCard(edit, "red") });
    expect(treeOf(own, "home")).toEqual(treeOf(withCard(edit), "home"));
  }

  const byAgent = withCard({ overrides: { label: { text: "Agent's" } } });
  const byBoth = withCard({ overrides: { label: { text: "Agent's" }, price: { text: "Mine" } } });
  const own = withUserEdits(withCard({}), { before: byAgent, after: byBoth });
  expect(treeOf(own, "home")).toEqual(treeOf(withCard({ overrides: { price: { text: "Mine" } } }), "home"));
});

test("a board that the user moves after the agent has resized or moved it stays where the user put it", () => {
  const withAbout = (fields: Partial<DesignArtboard>) =>
    design([{ ...page("one", []), artboards: [boardEntry("home"), { ...boardEntry("about"), ...fields }] }]);
  const before = withAbout({});
  const own = withUserEdits(before, { before: withAbout({ height: 900 }), after: withAbout({ height: 900, x: 50 }) });
  expect(own.manifest).toEqual(withAbout({ x: 50 }).manifest);

  const moved = withUserEdits(before, { before: withAbout({ x: 10, y: 10 }), after: withAbout({ x: 50, y: 10 }) });
  expect(moved.manifest).toEqual(withAbout({ x: 50 }).manifest);
});

test("a page that the user renames after the agent has renamed it keeps the user's name", () => {
  const withName = (name: string, background?: string) =>
    design([{ ...page("one", ["home"]), name, ...(background && { background }) }]);
  const own = withUserEdits(withName("Page"), { before: withName("Agent's", "red"), after: withName("Mine", "red") });
  expect(own.manifest).toEqual(withName("Mine").manifest);
});

test("a board that the user deletes or moves to another page after the agent has resized it is not put back", () => {
  const withPlaces = (first: readonly DesignArtboard[], second: readonly DesignArtboard[] = []) =>
    design([
      { ...page("one", []), artboards: first },
      { ...page("two", []), artboards: second },
    ]);
  const [home, about] = [boardEntry("home"), boardEntry("about")];
  const resized = { ...about, height: 900 };
  const before = withPlaces([home, about]);
  for (const [after, expected] of [
    [withPlaces([home]), withPlaces([home])],
    [withPlaces([home], [resized]), withPlaces([home], [about])],
  ] as const) {
    const own = withUserEdits(before, { before: withPlaces([home, resized]), after });
    expect(own.manifest).toEqual(expected.manifest);
    const undone = undoAgentTurn(after, { before: own, after });
    expect(undone).toMatchObject({ ok: true, snapshot: { manifest: expected.manifest } });
    expect(undone.ok && [...undone.snapshot.artboards.keys()]).toEqual([...expected.artboards.keys()]);
  }
});

test("one change is undone by itself, unless the user has edited that layer since", () => {
  const before = design([page("one", ["home"])]);
  const home = treeOf(before, "home");
  const added = { ...frame("banner", [text("offer"), text("button")]), name: "Banner" };
  const kept = removeNodes(home, new Set(["price"]));
  const tree = { ...kept, children: [...(kept.children ?? []), added] };
  const after = withLayerColor(withTree(before, "home", tree), "home", "title", "red");
  const turn = { before, after };
  const changes = reviewChanges(turn);
  expect(changes.map(({ key, kind }) => [key, kind])).toEqual([
    ["home/title", "changed"],
    ["home/banner", "added"],
    ["home/price", "removed"],
  ]);
  const [title, banner] = changes as [ReviewChange, ReviewChange];

  const undone = undoOneChange(after, turn, title);
  if (!undone.ok) throw new Error("refused");
  expect(findNode(treeOf(undone.snapshot, "home"), "title")?.style).toEqual({});
  expect(reviewChanges(turn, undone.snapshot).map(({ node }) => node)).toEqual(["banner", "price"]);

  const edited = withLayerColor(withLayerColor(after, "home", "title", "blue"), "home", "offer", "blue");
  expect(undoOneChange(edited, turn, title)).toEqual({ ok: false, changedSince: ["home › Text"] });
  expect(undoOneChange(edited, turn, banner)).toEqual({ ok: false, changedSince: ["home › Banner"] });
});

test("a board whose file the agent has broken can be restored by itself", () => {
  const before = design([page("one", ["home", "about"])]);
  const broken = { ...before, artboards: new Map([...before.artboards, ["home", null]]) };
  const turn = { before, after: withLayerColor(broken, "about", "title", "red") };
  const [change] = reviewChanges(turn) as [ReviewChange];
  expect(undoOneChange(turn.after, turn, change)).toEqual({
    ok: true,
    snapshot: withLayerColor(before, "about", "title", "red"),
  });
});

test("random turns can be undone, whole and change by change", () => {
  const before = design([page("one", ["a", "b", "c", "kept"]), page("two", ["d", "e"]), page("three", [])]);
  const userEdit = (snapshot: DesignSnapshot) => withLayerColor(snapshot, "kept", "price", "blue");
  for (let seed = 0; seed < 300; seed++) {
    const random = seededRandom(seed);
    let after = before;
    for (let edits = 1 + random(8); edits > 0; edits--) after = randomEdit(after, random, `new-${edits}`);
    const turn = { before, after };
    expect(undoAgentTurn(after, turn), `seed ${seed}`).toEqual({ ok: true, snapshot: before });
    expect(undoAgentTurn(userEdit(after), turn), `seed ${seed}`).toEqual({ ok: true, snapshot: userEdit(before) });

    for (const change of reviewChanges(turn)) {
      const undone = undoOneChange(after, turn, change);
      const left = undone.ok ? reviewChanges(turn, undone.snapshot) : [];
      expect(
        left.map(({ key, kind }) => key + kind),
        `seed ${seed}`,
      ).not.toContain(change.key + change.kind);
    }
  }
});

/** Makes a random change to the design that does not affect the board "kept" or its place among the pages. */
function randomEdit(snapshot: DesignSnapshot, random: Random, id: string): DesignSnapshot {
  const { pages } = snapshot.manifest;
  const pickRandom = <Item>(items: readonly Item[]) => items[random(items.length)] as Item;
  const target = pickRandom(pages);
  const replacePage = (changed: DesignPage) => pages.map((each) => (each.id === changed.id ? changed : each));
  const boards = [...snapshot.artboards.keys()].filter((board) => board !== "kept");
  const board = pickRandom(boards);
  const edits: (() => DesignSnapshot)[] = [
    () => ({ ...snapshot, tokens: `${snapshot.tokens} /* ${id} */` }),
    () => withManifest(snapshot, { ...snapshot.manifest, name: id }),
    () => withPages(snapshot, replacePage({ ...target, name: id })),
    () => withPages(snapshot, pages.toReversed()),
    () => withPages(snapshot, replacePage({ ...target, artboards: target.artboards.toReversed() })),
    () => withPages(snapshot, pages.toSpliced(random(pages.length + 1), 0, page(`page-${id}`, []))),
    () => withPages(snapshot, target.artboards.length > 0 ? pages : pages.filter((each) => each !== target)),
    () => {
      const artboards = target.artboards.toSpliced(random(target.artboards.length + 1), 0, boardEntry(id));
      return withTree(withPages(snapshot, replacePage({ ...target, artboards })), id, frame("root", [text("fresh")]));
    },
  ];
  if (board !== undefined) {
    const moved = pages.flatMap(({ artboards }) => artboards).find((each) => each.id === board) ?? boardEntry(board);
    const without = pages.map((each) => ({ ...each, artboards: each.artboards.filter((one) => one !== moved) }));
    const tree = treeOf(snapshot, board);
    const layer = pickRandom([tree, ...descendantsOf(tree)]);
    const layerEdit = (next: DesignNode) => withTree(snapshot, board, next);
    edits.push(
      () => {
        const artboards = new Map([...snapshot.artboards].filter(([each]) => each !== board));
        return { ...withPages(snapshot, without), artboards };
      },
      () =>
        withPages(
          snapshot,
          without.map((each) =>
            each.id === target.id ? { ...each, artboards: [...each.artboards, { ...moved, x: random(9) }] } : each,
          ),
        ),
      () => layerEdit(setNodeStyle(tree, layer.id, { color: id })),
      () => layerEdit(layer === tree ? tree : removeNodes(tree, new Set([layer.id]))),
      () => layerEdit(moveNode(tree, layer.id, pickRandom([...collectIds(tree)]), random(3))),
      () => layerEdit({ ...tree, children: [...(tree.children ?? []), frame(id, [text(`${id}-text`)])] }),
    );
  }
  return pickRandom(edits)();
}
