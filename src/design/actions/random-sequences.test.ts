// @vitest-environment happy-dom

import { serializeArtboard } from "@shared/design/artboard";
import { addModeBlock, removeModeBlocks } from "@shared/design/tokens/token-edits";
import type { DesignNode } from "@shared/design/types";
import { expect, test, vi } from "vitest";
import { resolveComponentRef } from "../model/components/component-graph";
import { instancePropertyControls, setInstanceProp } from "../model/components/edit-instance";
import { addProperty, addVariant, addVariantProperty, removeVariantProperty } from "../model/components/edit-main";
import { resetOverride } from "../model/components/overrides";
import { deriveBoards } from "../model/document/derive-boards";
import { toSnapshot } from "../model/document/reload-merge";
import { collectIds, descendantsOf, insertNode, updateNode, withFields } from "../model/layer-tree";
import { setFrameLayoutStyle } from "../model/layout/size-modes";
import { fillsToCss } from "../model/paint/fills";
import { newShader, withShader } from "../model/paint/shaders";
import { boardsSelection } from "../model/selection";
import { boardTree, currentPage, type DesignSession } from "../model/session";
import { setLink } from "../model/text/run-edits";
import { setListStyle } from "../model/text/text-options";
import { setLayerBinding } from "../model/tokens/bindings";
import { frame, openTestDesign, type Random, readDesign, seededRandom, type TestDesign, text } from "../test-design";
import { duplicateSelection, growSelection, nudgeSelection, reorderSelection, wrapSelection } from "./arrange-layers";
import { addArtboard, renameBoard, setPageBackground, showPage, tidyPage } from "./boards";
import { moveGuide } from "./canvas-aids";
import { copySelection, cutSelection, pasteClipboard } from "./clipboard";
import {
  changeLayer,
  changeVariantValue,
  componentList,
  detachLayer,
  insertComponent,
  type LayerUpdate,
  makeComponent,
  pushToMain,
  removeComponentProperty,
  renameComponentProperty,
  swapComponent,
  unmakeComponent,
} from "./components";
import { createLayer, dropImages, pickLayerImage } from "./create-layers";
import { deleteSelection, renameLayer, styleSelection, toggleSelectionFlag, updateSelectedLayer } from "./edit-layers";
import { setTextRuns } from "./edit-text";
import { select } from "./editor";
import { importWebsite } from "./import-website";
import { alignLayer, setAbsolutePosition, setSizeMode } from "./layout";
import { addPage, deletePageWithUndo, moveBoardsToPage, pagesOf, renamePage, reorderPage } from "./pages";
import { linkLayer, setPageStart } from "./prototype";
import {
  addTextStyle,
  createColorStyle,
  createTextStyle,
  deleteColorStyle,
  deleteTextStyle,
  renameColorStyle,
  renameTextStyle,
  setTextStyle,
  setToken,
  updateTokens,
} from "./styles";
import { addPenPath, combineSelection } from "./vectors";

// `checkSvg` draws the SVG in an iframe, which the test environment cannot load.
vi.mock("@/lib/images/check-svg", () => ({ checkSvg: async () => {} }));

/** The random arguments of an action. `layer` is a layer of the selected board or its root. */
interface Turn {
  readonly session: DesignSession;
  readonly design: TestDesign;
  readonly board: string;
  readonly tree: DesignNode;
  readonly layer: string;
  readonly pick: <Item>(items: readonly [Item, ...Item[]]) => Item;
}

/** All editing actions of design mode. Add each new one here. */
const ACTIONS: Readonly<Record<string, (turn: Turn) => unknown>> = {
  draw: ({ session, board, layer, pick }) => {
    const box = { x: 10.4, y: -3, width: pick([0, 80.6]), height: pick([0, 40]) };
    createLayer(session, board, layer, pick([0, 99]), pick(["frame", "rect", "text", "image"] as const), box);
  },
  pickImage: ({ session, board, layer }) => pickLayerImage(session, board, layer),
  dropImages: ({ session, board, layer }) =>
    dropImages(session, board, layer, { x: 5, y: 5 }, [new File(["a"], "a.png"), new File(["b"], ".svg")]),
  delete: ({ session }) => deleteSelection(session),
  duplicate: ({ session }) => duplicateSelection(session),
  copy: ({ session }) => copySelection(session),
  cut: ({ session }) => cutSelection(session),
  paste: ({ session }) => pasteClipboard(session),
  pasteFromElsewhere: async ({ session, pick }) => {
    await navigator.clipboard.writeText(pick([" plain\nwords ", '<ul style="gap: 4px"><li>One <b>two</b><li>Three']));
    await pasteClipboard(session);
  },
  nudge: ({ session, pick }) => nudgeSelection(session, pick([-10, 1, 500_000]), pick([0, 1])),
  grow: ({ session, pick }) => growSelection(session, pick([-900, 10, 30_000]), pick([0, 1])),
  reorder: ({ session, pick }) => reorderSelection(session, pick([1, -1] as const)),
  wrap: ({ session }) => wrapSelection(session),
  toggleFlag: ({ session, pick }) => toggleSelectionFlag(session, pick(["hidden", "locked"] as const)),
  rename: ({ session, board, layer, pick }) =>
    renameLayer(session, board, layer, pick([" Hero ", " ", "n".repeat(200)])),
  style: ({ session, pick }) => styleSelection(session, { opacity: pick([" 0.5 ", null]) }, "opacity"),
  editText: ({ session, board, layer, pick }) =>
    setTextRuns(session, { board, node: layer }, [
      { text: pick(["", "One\n", "😀".repeat(15_000)]) },
      ...setLink([{ text: "two words" }], { start: 0, end: 3 }, pick(["", "example.com"])),
    ]),
  listStyle: ({ session, pick }) =>
    updateSelectedLayer(session, (layer) => setListStyle(layer, pick(["none", "bullet", "number"] as const))),
  unstorableStyle: ({ session }) => styleSelection(session, { color: "red", width: "a{b}" }),
  fill: ({ session, pick }) => {
    const src = pick(["https://x.test/a (1)'.png", `https://x.test/${"a".repeat(2000)}`]);
    styleSelection(session, fillsToCss([{ kind: "image", src, fit: "tile", x: 0, y: 50 }]));
  },
  shader: ({ session, pick }) => {
    const shader = pick([newShader("grain"), null]);
    updateSelectedLayer(session, (node) => (node.type === "frame" ? withShader(node, shader) : node));
  },
  frameLayout: ({ session, pick }) =>
    updateSelectedLayer(session, (node) => setFrameLayoutStyle(node, { display: pick(["flex", "grid", null]) })),
  align: ({ session, board, layer, pick }) => alignLayer(session, board, layer, pick(["right", "middle"] as const)),
  absolute: ({ session, board, layer, pick }) => setAbsolutePosition(session, board, layer, pick([true, false])),
  sizeMode: ({ session, board, layer, pick }) =>
    setSizeMode(session, board, layer, "width", pick(["fixed", "fit", "fill"] as const)),
  addBoard: ({ session, pick }) =>
    addArtboard(session, pick([undefined, { x: -0.2, y: 900, width: 390.5, height: 1e5 }])),
  importWebsite: ({ session, pick }) => {
    const title = pick(["Tea shop", `${"long ".repeat(12)}title`]);
    const page = { tree: frame("root", [text("heading")]), width: 390, height: 6000, title, nodes: 2 };
    const bridge = {
      ...session.bridge,
      importWebsite: async () => ({ ...page, truncated: false, cut: true, missing: [] }),
    };
    return importWebsite({ ...session, bridge }, "example.com", pick(["phone", "zoravar"] as const));
  },
  tidy: ({ session }) => tidyPage(session),
  pageBackground: ({ session, pick }) => setPageBackground(session, pick(["#1c1c21", null])),
  drawShape: ({ session, board, layer, pick }) => {
    const box = { x: 10.4, y: -3, width: pick([0, 80.666]), height: pick([0, 40]) };
    const tool = pick(["ellipse", "line", "arrow", "polygon", "star"] as const);
    createLayer(session, board, layer, 0, tool, box, { x: pick([true, false]), y: false });
  },
  drawWithPen: ({ session, board, layer, pick }) => {
    const anchors = [
      { x: 1 / 3, y: 5, out: { x: 40, y: -9 } },
      { x: 60, y: 5 },
      { x: 9, y: 70 },
    ];
    addPenPath(session, board, layer, { anchors, closed: pick([true, false]) });
  },
  combine: ({ session, pick }) => combineSelection(session, pick(["union", "subtract"] as const)),
  guide: ({ session, board, pick }) => moveGuide(session, board, "x", pick([null, 120]), pick([120.4, 8, null])),
  link: ({ session, board, layer, pick }) => linkLayer(session, { board, node: layer }, pick(["back", "home", "gone"])),
  startHere: ({ session, board }) => setPageStart(session, board),
  renameBoard: ({ session, board, pick }) => renameBoard(session, board, pick([" Cart ", "", "n".repeat(200)])),
  addPage: ({ session }) => addPage(session),
  renamePage: ({ session, pick }) => renamePage(session, "page", pick([" Flows ", "", "n".repeat(200)])),
  reorderPage: ({ session, pick }) => reorderPage(session, "page", pick([-1, 1, 99])),
  switchPage: ({ session }) => showPage(session, "page"),
  moveToPage: ({ session, board }) => moveBoardsToPage(session, [board], pagesOf(session).at(-1)?.id ?? ""),
  deletePage: ({ session }) => deletePageWithUndo(session, pagesOf(session).find(({ id }) => id !== "page")?.id ?? ""),
  editOnDisk: ({ design, board, tree }) =>
    design.changeOnDisk({ [board]: serializeArtboard(insertNode(tree, tree.id, 0, text("outside"))) }),
  token: ({ session, pick }) =>
    setToken(
      session,
      pick(["--label", "--shown"]),
      pick(['"Buy"', '"Sell"', "true", "false", null]),
      pick(["", "dark"]),
    ),
  mode: ({ session, pick }) =>
    updateTokens(session, (tokens) => pick([addModeBlock, removeModeBlocks])(tokens, "dark")),
  frameMode: ({ session, pick }) =>
    updateSelectedLayer(session, (node) =>
      node.children ? withFields(node, { mode: pick(["dark", "default"]) }) : node,
    ),
  bind: ({ session, pick }) =>
    updateSelectedLayer(session, (node) =>
      setLayerBinding(node, pick(["text", "visible"] as const), pick(["--label", "--shown"])),
    ),
  colorStyle: ({ session }) => styleSelection(session, { color: createColorStyle(session, "Brand", "#e8407f") }),
  textStyle: ({ session }) => createTextStyle(session, "Text"),
  changeStyle: ({ session, pick }) =>
    pick([
      () => addTextStyle(session),
      () => setTextStyle(session, "text", "letter-spacing", pick(["1px", null])),
      () => renameTextStyle(session, "text", "Body"),
      () => deleteTextStyle(session, "text"),
      () => renameColorStyle(session, "--color-brand", "Primary"),
      () => deleteColorStyle(session, "--color-brand"),
    ])(),
  component: ({ session, board, layer, pick }) =>
    pick([makeComponent, unmakeComponent])(session, { board, node: layer }),
  insertComponent: (turn) => insertComponent(turn.session, pickComponent(turn)),
  editMain: (turn) => {
    const name = turn.pick(["Text", "Variant", "__proto__", 'a"b']);
    const update = turn.pick<LayerUpdate>([
      addVariant,
      addVariantProperty,
      (main) => addProperty(main, turn.pick(["text", "boolean"] as const), "Text"),
      (main) => removeVariantProperty(main, name),
    ]);
    changeLayer(turn.session, pickLayer(turn, "component"), (main, taken) =>
      main.component ? update(main, taken) : main,
    );
  },
  renameProperty: (turn) => {
    const names = ["Text", "Variant", "__proto__", 'a"b'] as const;
    renameComponentProperty(turn.session, pickLayer(turn, "component"), turn.pick(names), turn.pick(names));
  },
  removeProperty: (turn) =>
    removeComponentProperty(turn.session, pickLayer(turn, "component"), turn.pick(["Text", "Variant", "__proto__"])),
  variantValue: (turn) => changeVariantValue(turn.session, pickLayer(turn, "variant"), "Variant", " Large "),
  instanceProp: (turn) =>
    changeLayer(turn.session, pickLayer(turn, "instanceOf"), (instance) => {
      const main = resolveComponentRef(
        turn.session.document.get().snapshot?.artboards ?? new Map(),
        instance.instanceOf,
      );
      const name = main && instancePropertyControls(main).at(turn.pick([0, -1]))?.name;
      return main && name ? setInstanceProp(main, instance, name, turn.pick(["Variant 2", " ", false])) : instance;
    }),
  swap: (turn) => swapComponent(turn.session, pickLayer(turn, "instanceOf"), pickComponent(turn)),
  detach: (turn) => detachLayer(turn.session, pickLayer(turn, "instanceOf")),
  push: (turn) => pushToMain(turn.session, pickLayer(turn, "overrides")),
  reset: (turn) =>
    changeLayer(turn.session, pickLayer(turn, "overrides"), (node) => resetOverride(node, "label", "text")),
  editLayerOnDisk: ({ design, board, tree, layer }) =>
    design.changeOnDisk({
      [board]: serializeArtboard(
        updateNode(tree, layer, (node) => ({ ...node, text: "Outside", style: { color: "red" } })),
      ),
    }),
  undo: ({ session }) => session.document.undo(),
  redo: ({ session }) => session.document.redo(),
};

function pickComponent({ session, pick }: Turn): string {
  const { snapshot } = session.document.get();
  return pick(["home/chip", ...(snapshot ? componentList(snapshot) : []).map(({ ref }) => ref)]);
}

/** Returns a layer of the board that has this field, or else the turn's own layer. */
function pickLayer({ board, tree, layer, pick }: Turn, field: keyof DesignNode) {
  const [first = layer, ...others] = descendantsOf(tree).flatMap((node) => (node[field] ? [node.id] : []));
  return { board, node: pick([first, ...others]) };
}

/** The number of actions per sequence. It must be smaller than the number of undo steps that the history keeps. */
const STEPS = 150;
/** The id of a board that no action changes. */
const UNTOUCHED = "untouched";

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  "the files follow a random sequence of actions and its undoing (seed %i)",
  async (seed) => {
    const row = frame("row", [text("one"), text("two"), frame("card", [text("n".repeat(64))])], { display: "flex" });
    const pinned = frame("pinned", [], { position: "absolute", right: "8px", top: "20px" });
    const chip = { ...frame("chip", [text("label")]), component: true };
    const instance = { ...frame("tag", [{ ...text("label"), id: "tag-label" }]), instanceOf: "home/chip" };
    const design = await openTestDesign({
      home: frame("root", [row, pinned, text("title"), chip]),
      constructor: frame("root", [row, text("constructor"), instance]),
      [UNTOUCHED]: frame("root", [row]),
    });
    const { session, files, log } = design;
    files.set("tokens.css", "");
    const firstFiles = new Map(files);
    const random = seededRandom(seed);
    const names = Object.keys(ACTIONS);

    for (let step = 0; step < STEPS; step++) {
      const name = names[random(names.length)] ?? "";
      await ACTIONS[name]?.(selectAtRandom(design, random));
      await session.document.flush();
      const { snapshot, saveError } = session.document.get();
      expect(saveError, `step ${step}: ${name}`).toBeNull();
      expect(toSnapshot(readDesign(files)), `step ${step}: ${name}`).toEqual(snapshot);
      if (snapshot) expect(deriveBoards(snapshot, snapshot, "reload"), `step ${step}: ${name}`).toEqual(snapshot);
    }

    expect(log.length).toBeGreaterThan(STEPS / 3);
    while (session.document.get().canUndo) session.document.undo();
    await session.document.flush();
    expect(files).toEqual(firstFiles);
    expect(log).not.toContain(UNTOUCHED);
  },
);

/** Selects up to three layers of a random board, or sometimes the board itself. */
function selectAtRandom(design: TestDesign, random: Random): Turn {
  const { session } = design;
  const pick: Turn["pick"] = (items) => items[random(items.length)] as (typeof items)[0];
  const [first, ...others] = (currentPage(session)?.artboards ?? []).filter(({ id }) => id !== UNTOUCHED);
  if (!first) {
    addArtboard(session);
    return selectAtRandom(design, random);
  }
  const board = pick([first, ...others]).id;
  const tree = boardTree(session, board) ?? frame("root");
  const [, ...ids] = collectIds(tree);
  const nodes = [
    ...new Set(Array.from({ length: pick([0, 1, 1, 1, 2, 3]) }, () => ids[random(ids.length)] ?? []).flat()),
  ];
  select(session, nodes.length > 0 ? { board, nodes } : boardsSelection([board]));
  return { session, design, board, tree, layer: pick([tree.id, ...ids]), pick };
}
