import { serializeArtboard } from "@shared/design/artboard";
import { allArtboards } from "@shared/design/manifest";
import { setTokenValue } from "@shared/design/tokens/token-edits";
import type { DesignNode } from "@shared/design/types";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { addArtboard, deleteBoards, showPage } from "../../actions/boards";
import { commitBoard, commitManifest, patchBoardEntry } from "../../actions/commit";
import { select } from "../../actions/editor";
import { frame, manifestText, openTestDesign, readDesign, type TestDesign, text } from "../../test-design";
import { removeNodes, setNodeStyle, updateNode } from "../layer-tree";
import { boardTree, currentPage } from "../session";
import { beginGesture, markUndoStep, newGestureKey } from "./commit-keys";
import { untouchedBoards } from "./reload-merge";
import { withTokens } from "./snapshot";

const HOME = frame("root", [frame("card", [text("title")]), text("note", { margin: "0", "margin-top": "4px" })]);

let design: TestDesign;
let edits: number;

beforeEach(async () => {
  vi.useFakeTimers();
  edits = 0;
  design = await openTestDesign({ home: HOME, about: frame("root"), broken: "{" });
});
afterEach(() => vi.useRealTimers());

const documentState = () => design.session.document.get();
const flush = () => design.session.document.flush();
const savedOrder = () => readDesign(design.files).artboards.home?.style.order;

/** Sets `order` on the root of "home" to the number of edits so far. */
function editHome(key?: string): void {
  commitBoard(design.session, "home", (tree) => setNodeStyle(tree, "root", { order: String(++edits) }), key);
}

function undoAll(): number {
  let steps = 0;
  for (; documentState().canUndo; steps++) design.session.document.undo();
  return steps;
}

function failOperation(operation: string): void {
  design.intercept = (current) => {
    if (current === operation) throw new Error("The disk is full");
  };
}

function failWrites(): void {
  design.intercept = (operation) => {
    if (operation !== "open") throw new Error("The disk is full");
  };
}

/** Delays the next operation of this kind until the returned function is called. */
function delayOperation(operation: string): () => void {
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  design.intercept = (current) => current === operation && held;
  return release;
}

describe("undo steps", () => {
  const gesture = newGestureKey("move:card");
  test.each([
    { keys: ["a", "a", "a"], pause: 799, steps: 1 },
    { keys: ["a", "a"], pause: 800, steps: 2 },
    { keys: ["a", "b", "a"], pause: 0, steps: 3 },
    { keys: ["a", undefined, undefined, "a"], pause: 0, steps: 4 },
    { keys: [gesture, gesture, newGestureKey("move:card")], pause: 5_000, steps: 2 },
    { keys: Array<undefined>(201).fill(undefined), pause: 0, steps: 200 },
  ])("$steps for commits that are $pause ms apart (%#)", async ({ keys, pause, steps }) => {
    for (const key of keys) {
      editHome(key);
      await vi.advanceTimersByTimeAsync(pause);
    }
    expect(undoAll()).toBe(steps);
  });

  test.each([
    { open: false, steps: 3 },
    { open: true, steps: 2 },
  ])("a mark starts a step that can be joined only if it is open ($open)", ({ open, steps }) => {
    editHome("a");
    markUndoStep(open);
    editHome("a");
    editHome("a");
    expect(undoAll()).toBe(steps);
  });

  test("undo restores the selection, and a commit empties the redo stack", () => {
    const { session } = design;
    const selection = { board: "home", nodes: ["title", "note"] };
    select(session, selection);
    commitBoard(session, "home", (tree) => removeNodes(tree, new Set(["card"])));
    expect(session.editor.get().selection).toEqual({ board: "home", nodes: ["note"] });
    session.document.undo();
    expect(session.editor.get().selection).toEqual(selection);
    expect(documentState().canRedo).toBe(true);
    editHome();
    expect(documentState().canRedo).toBe(false);
  });

  test("undo and redo show the page that they change", () => {
    const { session } = design;
    const other = { id: "other", name: "Other", artboards: [] };
    commitManifest(session, (manifest) => ({ ...manifest, pages: [...manifest.pages, other] }));
    const selection = { board: "home", nodes: ["card"] };
    select(session, selection);
    editHome();
    for (const step of [session.document.undo, session.document.redo]) {
      showPage(session, other.id);
      step();
      expect([currentPage(session)?.id, session.editor.get().selection]).toEqual(["page", selection]);
    }
    showPage(session, other.id);
    addArtboard(session, { x: 0, y: 0, width: 90, height: 60 });
    showPage(session, "page");
    session.document.undo();
    expect(currentPage(session)?.id).toBe(other.id);
  });
});

describe("saving", () => {
  test("an edit made during a write is saved by one further pass", async () => {
    const release = delayOperation("home");
    editHome();
    await vi.advanceTimersByTimeAsync(0);
    editHome();
    editHome();
    expect(documentState().saving).toBe(true);
    release();
    await flush();
    expect([design.log, savedOrder(), documentState().saving]).toEqual([["home", "home"], "3", false]);
  });

  test("the manifest on disk never lists a board without a file, which does not keep others off the list", async () => {
    const listed = () => allArtboards(readDesign(design.files).manifest).map(({ id }) => id);
    failOperation("design.json");
    deleteBoards(design.session, ["about"]);
    await flush();
    expect(design.files.has("about")).toBe(true);
    failOperation("nothing");
    await flush();
    expect(design.log.splice(0)).toEqual(["design.json", "-about"]);

    failOperation("about");
    design.session.document.undo();
    addArtboard(design.session, { x: 0, y: 0, width: 90, height: 60 });
    await flush();
    expect(listed()).toEqual(["home", "broken", expect.stringMatching(/^board-/)]);
    await design.session.document.reload();
    await flush();
    design.log.length = 0;
    failOperation("nothing");
    await flush();
    expect(design.log).toEqual(["about", "design.json"]);
    expect(listed()).toEqual(["home", "about", "broken", expect.stringMatching(/^board-/)]);
  });

  test("tokens and main components are saved before what follows them, which another running app would take for edits", async () => {
    const button: DesignNode = { ...frame("button", [text("label")]), component: true };
    const buy: DesignNode = { ...frame("buy"), instanceOf: "kit/button" };
    design = await openTestDesign({ home: frame("root", [buy]), kit: frame("root", [button]) });
    await flush();
    design.log.length = 0;
    commitBoard(design.session, "kit", (tree) => setNodeStyle(tree, "label", { color: "red" }));
    await flush();
    design.session.document.undo();
    await flush();
    expect(design.log.splice(0)).toEqual(["kit", "home", "kit", "home"]);

    const label: DesignNode = { ...text("label"), bind: { text: "--cta" } };
    commitBoard(design.session, "kit", (tree) => updateNode(tree, "label", () => label));
    await flush();
    design.log.length = 0;
    design.session.document.commit((snapshot) => withTokens(snapshot, ':root { --cta: "Buy"; }'));
    await flush();
    expect(design.log).toEqual(["tokens.css", "kit", "home"]);
  });

  test("undoing a deletion while it is being saved keeps the board's file", async () => {
    const release = delayOperation("design.json");
    deleteBoards(design.session, ["about"]);
    await vi.advanceTimersByTimeAsync(0);
    design.session.document.undo();
    release();
    await flush();
    expect(design.log).toEqual(["design.json", "about", "design.json"]);
  });

  test("deleting a broken board keeps its file, which undo could not bring back", async () => {
    deleteBoards(design.session, ["broken"]);
    await flush();
    design.session.document.undo();
    await flush();
    expect(design.files.get("broken")).toBe("{");
  });

  test("a failed save is retried with growing delays until it succeeds", async () => {
    const start = Date.now();
    const attempts: number[] = [];
    design.intercept = () => {
      if (attempts.push((Date.now() - start) / 1000) <= 6) throw new Error("The disk is full");
    };
    editHome();
    await vi.advanceTimersByTimeAsync(44_000);
    expect(documentState().saveError).toBe("The disk is full");
    await vi.advanceTimersByTimeAsync(1_000);
    expect(attempts).toEqual([0, 1, 3, 7, 15, 30, 45]);
    expect([documentState().saveError, savedOrder()]).toEqual([null, "1"]);
  });

  test("a gesture saves four times a second, and at once when it ends", async () => {
    const end = beginGesture();
    for (let frame = 0; frame < 95; frame++) {
      editHome("drag");
      await vi.advanceTimersByTimeAsync(10);
    }
    expect(design.log).toHaveLength(4);
    end();
    await vi.advanceTimersByTimeAsync(0);
    expect(savedOrder()).toBe("95");
  });

  test("closing makes one last pass and stops retrying", async () => {
    const attempts = vi.fn(() => Promise.reject(new Error("The disk is full")));
    design.intercept = attempts;
    editHome();
    await vi.advanceTimersByTimeAsync(0);
    design.close();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(attempts).toHaveBeenCalledTimes(2);
  });
});

describe("changes on disk", () => {
  test("keep the objects of equal layers, write nothing, and can be undone", async () => {
    const { session, files, log } = design;
    const [before, firstText] = [documentState().snapshot, files.get("home")];
    const reordered = text("note", { "margin-top": "4px", margin: "0" });
    await design.changeOnDisk({ home: serializeArtboard(frame("root", [reordered, frame("card", [text("title")])])) });

    const [note, card] = boardTree(session, "home")?.children ?? [];
    expect(card).toBe(before?.artboards.get("home")?.children?.[0]);
    expect(Object.keys(note?.style ?? {})).toEqual(["margin-top", "margin"]);
    expect(boardTree(session, "about")).toBe(before?.artboards.get("about"));
    expect(documentState().snapshot?.manifest).toBe(before?.manifest);
    expect(log).toEqual([]);

    session.document.undo();
    await flush();
    expect([log, files.get("home")]).toEqual([["home"], firstText]);
  });

  test("of a main component are read together with its instances, which another running app saves after it", async () => {
    const button: DesignNode = { ...frame("button"), component: true };
    const buy: DesignNode = { ...frame("buy"), instanceOf: "kit/button" };
    design = await openTestDesign({ home: frame("root", [buy]), kit: frame("root", [button]), about: frame("root") });
    const snapshot = documentState().snapshot ?? expect.fail("not loaded");
    const unsaved = { boards: [], manifest: false, tokens: false };
    const skipped = (board: string) => [...untouchedBoards(snapshot, unsaved, [`artboards/${board}.json`]).keys()];
    expect([skipped("kit"), skipped("home"), skipped("about")]).toEqual([["about"], ["about"], ["home", "kit"]]);
  });

  test("that repair a board stay, because a broken file cannot be brought back", async () => {
    const { session, files } = design;
    const broken = documentState().snapshot;
    await design.changeOnDisk({ broken: serializeArtboard(frame("root")) });
    const repaired = files.get("broken");
    session.document.undo();
    if (broken) session.document.restore(broken);
    await flush();
    expect([boardTree(session, "broken")?.id, documentState().snapshot?.errors.size]).toEqual(["root", 0]);
    expect(files.get("broken")).toBe(repaired);
  });

  test("lose to unsaved edits, but a board that was added joins them", async () => {
    const { session } = design;
    failWrites();
    editHome();
    patchBoardEntry(session, "home", { x: 77 });
    deleteBoards(session, ["about"]);
    const [added, manifest] = [serializeArtboard(frame("root")), manifestText(["home", "about", "broken", "added"])];
    await design.changeOnDisk({ home: added, added, "design.json": manifest });
    failOperation("nothing");
    await flush();

    const boards = allArtboards(readDesign(design.files).manifest);
    expect(boards).toMatchObject([{ id: "home", x: 77 }, { id: "broken" }, { id: "added" }]);
    expect(currentPage(session)?.artboards).toEqual(boards);
    expect(boardTree(session, "added")).toBeDefined();
    expect(savedOrder()).toBe("1");
  });

  test("join the unsaved tokens and the unsaved entry of a board", async () => {
    const { session, files } = design;
    await design.changeOnDisk({ "tokens.css": ":root {\n  --ink: black;\n}\n" });
    failWrites();
    session.document.commit((snapshot) => withTokens(snapshot, setTokenValue(snapshot.tokens, "", "--ink", "red")));
    patchBoardEntry(session, "home", { x: 77 });
    const manifest = manifestText(["home", "about", "broken"]).replace('"name": "about"', '"name": "Renamed"');
    await design.changeOnDisk({
      "design.json": manifest,
      "tokens.css": ":root {\n  --ink: black;\n  --brand: blue;\n}\n",
    });
    failOperation("nothing");
    await flush();
    expect(files.get("tokens.css")).toBe(":root {\n  --ink: red;\n  --brand: blue;\n}\n");
    expect(allArtboards(readDesign(files).manifest)).toMatchObject([{ x: 77 }, { name: "Renamed" }, {}]);
  });

  test("do not revert an edit that is made while the folder is being read", async () => {
    const release = delayOperation("open");
    const reloaded = design.session.document.reload();
    await vi.advanceTimersByTimeAsync(0);
    editHome();
    release();
    await reloaded;
    expect(boardTree(design.session, "home")?.style.order).toBe("1");
  });

  test("stay on disk beside tokens and a board's place that are changed while the folder is being read", async () => {
    const { session, files } = design;
    const release = delayOperation("open");
    const reloaded = design.changeOnDisk({
      added: serializeArtboard(frame("root")),
      "design.json": manifestText(["home", "about", "broken", "added"]),
      "tokens.css": ":root {\n  --brand: blue;\n}\n",
    });
    await vi.advanceTimersByTimeAsync(0);
    patchBoardEntry(session, "home", { x: 77 });
    session.document.commit((snapshot) => withTokens(snapshot, setTokenValue(snapshot.tokens, "", "--ink", "red")));
    await vi.advanceTimersByTimeAsync(0);
    expect(design.log).toEqual([]); // A write that lacks the other program's changes would undo them.
    release();
    await reloaded;
    await flush();
    expect(allArtboards(readDesign(files).manifest)).toMatchObject([{ x: 77 }, {}, {}, { id: "added" }]);
    expect(files.get("tokens.css")).toBe(":root {\n  --brand: blue;\n  --ink: red;\n}\n");
    expect(documentState().saving).toBe(false);
  });

  test("join the unsaved edits of a board if they were made in its page", async () => {
    const before = boardTree(design.session, "home") ?? HOME;
    const after = setNodeStyle(before, "note", { color: "red" });
    design.boardEdits = { home: { before, after } };
    const release = delayOperation("open");
    const reloaded = design.changeOnDisk({ home: serializeArtboard(after) });
    await vi.advanceTimersByTimeAsync(0);
    editHome();
    release();
    await reloaded;
    await flush();
    const note = setNodeStyle(after, "root", { order: "1" });
    expect([boardTree(design.session, "home"), readDesign(design.files).artboards.home]).toEqual([note, note]);
  });

  test("that break the manifest leave the design as it was, with an error until the next good read", async () => {
    const [{ snapshot }, manifest = ""] = [documentState(), design.files.get("design.json")];
    await design.changeOnDisk({ "design.json": "{" });
    expect(documentState()).toMatchObject({ snapshot, error: "design.json is not valid JSON" });
    await design.changeOnDisk({ "design.json": manifest });
    expect(documentState().error).toBeNull();
  });
});
