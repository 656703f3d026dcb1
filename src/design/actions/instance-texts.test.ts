// @vitest-environment happy-dom

import { serializeArtboard } from "@shared/design/artboard";
import type { DesignNode } from "@shared/design/types";
import { expect, test } from "vitest";
import { setInstanceProp } from "../model/components/edit-instance";
import { addProperty, addVariant } from "../model/components/edit-main";
import { isComponentSet } from "../model/components/variants";
import { descendantsOf, findNode, nodesOnPath, updateNode } from "../model/layer-tree";
import { boardTree } from "../model/session";
import { frame, openTestDesign, seededRandom, type TestDesign, text } from "../test-design";
import { duplicateSelection, reorderSelection, wrapSelection } from "./arrange-layers";
import { copySelection, cutSelection, pasteClipboard } from "./clipboard";
import {
  changeLayer,
  detachLayer,
  makeComponent,
  removeComponentProperty,
  renameComponentProperty,
  unmakeComponent,
} from "./components";
import { createLayer } from "./create-layers";
import { renameLayer } from "./edit-layers";
import { setTextRuns } from "./edit-text";
import { select } from "./editor";

/** The random arguments of an edit. `layer` is a layer of the main component `card`, and is selected. */
interface Turn {
  readonly design: TestDesign;
  readonly board: string;
  readonly card: DesignNode;
  readonly layer: DesignNode;
  readonly pick: <Item>(items: readonly [Item, ...Item[]]) => Item;
}

/** Edits of a main component that delete none of its layers, and actions on its instance. Add each new one here. */
const EDITS: Readonly<Record<string, (turn: Turn) => unknown>> = {
  // The layers of variants correspond by their names and words, so no copies are made in one of several variants.
  duplicate: ({ design, card }) => isComponentSet(card) || duplicateSelection(design.session),
  wrap: ({ design }) => wrapSelection(design.session),
  reorder: ({ design, pick }) => reorderSelection(design.session, pick([1, -1] as const)),
  addText: ({ design, board, card }) => {
    const parent = card.children?.find(({ variant }) => variant) ?? card;
    createLayer(design.session, board, parent.id, 0, "text", { x: 0, y: 0, width: 90, height: 20 });
  },
  rename: ({ design, board, card, layer, pick }) =>
    isComponentSet(card) || renameLayer(design.session, board, layer.id, pick(["Text", "Title"])),
  renameOnDisk: (turn) => isComponentSet(turn.card) || changeOnDisk(turn, (layer) => ({ ...layer, name: "Heading" })),
  newIdOnDisk: (turn) => changeOnDisk(turn, (layer) => ({ ...layer, id: `new-${layer.id}`.slice(0, 60) })),
  wrapOnDisk: (turn) => changeOnDisk(turn, (layer) => frame(`around-${layer.id}`.slice(0, 60), [layer])),
  addVariant: ({ design, board, card }) => changeLayer(design.session, { board, node: card.id }, addVariant),
  addProperty: ({ design, board, card, pick }) =>
    changeLayer(design.session, { board, node: card.id }, (main) =>
      addProperty(main, pick(["text", "boolean"] as const), "Text"),
    ),
  renameProperty: ({ design, board, card }) =>
    renameComponentProperty(design.session, { board, node: card.id }, "Text", "Words"),
  removeProperty: ({ design, board, card, pick }) =>
    removeComponentProperty(design.session, { board, node: card.id }, pick(["Text", "Words"])),
  remake: ({ design, board, card }) => {
    for (const action of [unmakeComponent, makeComponent]) action(design.session, { board, node: card.id });
  },
  moveMain: async ({ design: { session }, board, card, pick }) => {
    select(session, { board, nodes: [card.id] });
    await cutSelection(session);
    select(session, { board: pick(["kit", "more"]), nodes: [] });
    await pasteClipboard(session);
  },
  showVariant: ({ design, card, pick }) =>
    changeLayer(design.session, { board: "home", node: "one" }, (one) =>
      setInstanceProp(card, one, "Variant", pick(["Default", "Variant 2"])),
    ),
  replaceByCopy: async ({ design: { session }, pick }) => {
    select(session, { board: "home", nodes: ["one"] });
    await pick<(of: typeof session) => Promise<unknown>>([cutSelection, copySelection])(session);
    await pasteClipboard(session);
  },
  detachIcon: ({ design: { session } }) => {
    const one = findNode(boardTree(session, "home") ?? frame("root"), "one") ?? frame("missing");
    const icon = descendantsOf(one).find(({ instanceOf }) => instanceOf);
    if (icon) detachLayer(session, { board: "home", node: icon.id });
  },
  undoAndRedo: ({ design: { session } }) => {
    session.document.undo();
    session.document.redo();
  },
};

/** Changes a layer like an agent that rewrites the board's file. */
async function changeOnDisk({ design, board, layer }: Turn, change: (layer: DesignNode) => DesignNode): Promise<void> {
  await design.session.document.flush();
  const tree = boardTree(design.session, board) ?? frame("root");
  await design.changeOnDisk({ [board]: serializeArtboard(updateNode(tree, layer.id, change)) });
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  "an instance keeps its texts during random edits of its main component (seed %i)",
  async (seed) => {
    // Ids and names change, so the texts are recognised by their indent, which always comes from the main component.
    const marked = (id: string, indent: string) => text(id, { "text-indent": indent });
    const star = { ...frame("star", [marked("glyph", "1px")]), component: true };
    const foot = frame("foot", [marked("note", "2px"), { id: "icon", instanceOf: "kit/star" }]);
    const card = { ...frame("card", [marked("title", "3px"), marked("body", "4px"), foot]), name: "Card" };
    const design = await openTestDesign({
      kit: frame("root", [star, { ...card, component: true }]),
      more: frame("root"),
      home: frame("root", [{ id: "one", instanceOf: "kit/card" }]),
    });
    const { session } = design;
    const textsOf = (id: string) => {
      const instance = findNode(boardTree(session, "home") ?? frame("root"), id);
      return descendantsOf(instance ?? frame("missing")).filter(({ type }) => type === "text");
    };
    for (const { id, style } of textsOf("one")) {
      setTextRuns(session, { board: "home", node: id }, [{ text: `My ${style["text-indent"]}` }]);
    }

    const random = seededRandom(seed);
    const pick: Turn["pick"] = (items) => items[random(items.length)] as (typeof items)[0];
    const names = Object.keys(EDITS);
    const done: string[] = [];
    for (let step = 0; step < 40; step++) {
      const board = ["kit", "more"].find((id) => boardTree(session, id)?.children?.some(({ name }) => name === "Card"));
      const tree = boardTree(session, board) ?? frame("root");
      const main = tree.children?.find(({ name }) => name === "Card") ?? frame("missing");
      const [layer = main, ...others] = descendantsOf(main).filter(
        ({ id, variant }) =>
          !variant &&
          !nodesOnPath(tree, id)
            .slice(0, -1)
            .some(({ instanceOf }) => instanceOf),
      );
      const turn = { design, board: board ?? "kit", card: main, layer: pick([layer, ...others]), pick };
      select(session, { board: turn.board, nodes: [turn.layer.id] });
      const name = names[random(names.length)] ?? "";
      await EDITS[name]?.(turn);
      done.push(`${name} ${turn.layer.id}`);
      const shown = textsOf("one").map(({ text: words }) => words);
      expect(shown, done.join(", ")).toEqual(expect.arrayContaining(["My 1px", "My 2px", "My 3px", "My 4px"]));
    }
  },
);
