// @vitest-environment happy-dom
import type { DesignBridge } from "@shared/bridge/design";
import { serializeArtboard } from "@shared/design/artboard";
import { expect, onTestFinished, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { addArtboard } from "../actions/boards";
import { importWebsite } from "../actions/import-website";
import { openTextEditor } from "../canvas/text-editing/text-editor";
import { boardTree, type DesignSession } from "../model/session";
import { frame, openTestDesign, readDesign, text } from "../test-design";
import { useOpenSession } from "./use-open-session";

interface EditorProps {
  readonly bridge: DesignBridge;
  readonly folder: string;
  readonly onOpen: (session: DesignSession) => void;
  /** The hook as a reloaded page imports it. */
  readonly useSession?: typeof useOpenSession;
}

function Editor({ bridge, folder, onOpen, useSession = useOpenSession }: EditorProps) {
  onOpen(useSession(bridge, folder));
  return null;
}

test("work that outlives its editor keeps what was added since, and changes made meanwhile can be undone", async () => {
  const design = await openTestDesign({ home: frame("root") });
  design.close();
  const site = {
    tree: frame("root"),
    title: "Site",
    width: 800,
    height: 600,
    nodes: 1,
    truncated: false,
    cut: false,
    missing: [],
  };
  const bridge = { ...design.session.bridge, importWebsite: async () => site };

  async function openDesign() {
    let session = design.session;
    const onOpen = (opened: DesignSession) => {
      session = opened;
    };
    const { unmount } = await renderPage(<Editor bridge={bridge} folder={session.folder} onOpen={onOpen} />);
    await session.document.reload();
    async function close() {
      await unmount();
      await session.document.flush();
    }
    return { session, close };
  }
  const first = await openDesign();
  addArtboard(first.session);
  await first.close();
  design.files.set("home", serializeArtboard(frame("root", [text("new")])));

  const second = await openDesign();
  second.session.document.undo();
  addArtboard(second.session);
  await second.session.document.flush();
  await importWebsite(first.session, "example.com", "zoravar"); // "Try again" in a notice also uses the closed session.
  await second.close();
  const { manifest, artboards } = readDesign(design.files);
  expect(artboards.home?.children).toEqual([]);
  expect(manifest.pages[0]?.artboards.map(({ name }) => name)).toEqual(["home", "Artboard 2", "Artboard 3", "Site"]);
});

test("text that was being typed into a layer when the browser crashed is saved when the design opens again", async () => {
  vi.stubGlobal("CSS", { highlights: new Map() });
  onTestFinished(() => void vi.unstubAllGlobals());

  /** Types into the layer, and returns the layer's text after the page has loaded again. */
  async function typeAndReload(typed: string, end: "crash" | "finish", textElsewhere?: string) {
    const design = await openTestDesign({ home: frame("root", [text("title")]) });
    const element = document.body.appendChild(document.createElement("p"));
    const editor = openTextEditor(design.session, { board: "home", node: "title" }, text("title"), element);
    element.textContent = typed;
    element.dispatchEvent(new Event("input", { bubbles: true }));
    if (end === "finish") editor.finish();
    design.close();
    await design.session.document.flush();
    if (textElsewhere)
      design.files.set("home", serializeArtboard(frame("root", [{ ...text("title"), text: textElsewhere }])));

    vi.resetModules();
    const { useOpenSession: useSession } = await import("./use-open-session");
    let session = design.session;
    const onOpen = (opened: DesignSession) => {
      session = opened;
    };
    const { bridge, folder } = design.session;
    const { unmount } = await renderPage(<Editor {...{ bridge, folder, onOpen, useSession }} />);
    await session.document.reload();
    await unmount();
    return boardTree(session, "home")?.children?.[0]?.text;
  }

  expect(await typeAndReload("Half a thou", "crash")).toBe("Half a thou");
  expect(await typeAndReload("title", "crash")).toBe("title"); // the first text does not come back
  expect(await typeAndReload("A thought", "finish", "Theirs")).toBe("Theirs");
  expect(await typeAndReload("Half a thou", "crash", "Theirs")).toBe("Theirs");
  const { shownNotices } = await import("@/lib/notices/notices");
  expect(shownNotices.get().notices).toMatchObject([{ text: "Half a thou" }]);
});
