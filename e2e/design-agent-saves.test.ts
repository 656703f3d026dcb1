// @vitest-environment happy-dom
import { mkdirSync, mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { DesignBridge, DesignChange } from "@shared/bridge/design";
import { parseArtboard, serializeArtboard } from "@shared/design/artboard";
import { serializeManifest } from "@shared/design/manifest";
import type { DesignNode } from "@shared/design/types";
import { expect, onTestFinished, test } from "vitest";
import { DesignFolder } from "../code-app/daemon/engine/design/design-folder";
import { createDesignStore } from "../shell/design/design-store";
import { withTree } from "../src/design/model/document/snapshot";
import { createDesignSession } from "../src/design/model/session";

const EDITS = 12;
/** How long a message between the page and the shell takes, in milliseconds. */
const MESSAGE_MS = 10;

const layer = (id: string): DesignNode => ({ id, type: "text", name: id, text: id, style: {} });
const layers = (name: string) => Array.from({ length: EDITS }, (_, index) => layer(`${name}-${index}`));

test("layers that the user deletes while the agent saves the same board stay deleted, and the agent's are all kept", async () => {
  const home = realpathSync(mkdtempSync(join(tmpdir(), "design-saves-")));
  const folder = join(home, "shop");
  const board = join(folder, "design/artboards/home.json");
  mkdirSync(join(folder, "design/artboards"), { recursive: true });
  writeFileSync(
    join(folder, "design/design.json"),
    serializeManifest({ pages: [{ id: "page", artboards: [{ id: "home" }] }] }),
  );
  writeFileSync(board, serializeArtboard({ id: "root", children: layers("old") }));
  const store = createDesignStore({ userDataDir: join(home, "data") });
  await store.adopt(folder);

  const send = async <Result>(request: Promise<Result>): Promise<Result> => {
    const result = await request;
    await sleep(MESSAGE_MS);
    return result;
  };
  let notify: (change: DesignChange) => void = () => {};
  const bridge: Partial<DesignBridge> = {
    open: (...input) => send(store.open(...input)),
    writeArtboard: (...input) => send(store.writeArtboard(...input)),
    writeManifest: (...input) => send(store.writeManifest(...input)),
    watch: (design) => store.watch(design, (change) => notify(change)),
    unwatch: async () => true,
    onChanged(listener) {
      notify = listener;
      return () => {};
    },
  };
  const { document } = createDesignSession(bridge as DesignBridge, folder);
  const close = document.open();
  onTestFinished(async () => {
    close();
    await store.unwatch();
    rmSync(home, { recursive: true });
  });
  const idsOf = (tree: DesignNode | null | undefined) => tree?.children?.map(({ id }) => id);
  const shown = () => idsOf(document.get().snapshot?.artboards.get("home"));
  await expect.poll(shown).toHaveLength(EDITS);

  async function addLayers() {
    const agent = new DesignFolder(folder, new Map());
    for (const [index, added] of layers("new").entries()) {
      await agent.changeBoard("home", (tree) => ({ ...tree, children: [...(tree.children ?? []), added] }));
      await sleep(100 + ((index * 37) % 90));
    }
  }
  async function deleteLayers() {
    for (const [index, { id }] of layers("old").entries()) {
      document.commit((snapshot) => {
        const tree = snapshot.artboards.get("home");
        const children = tree?.children?.filter((child) => child.id !== id) ?? [];
        return tree ? withTree(snapshot, "home", { ...tree, children }) : snapshot;
      });
      await sleep(60 + ((index * 53) % 120));
    }
  }
  await Promise.all([addLayers(), deleteLayers()]);
  const expected = layers("new").map(({ id }) => id);
  await expect.poll(shown).toEqual(expected);
  await expect.poll(() => idsOf(parseArtboard(readFileSync(board, "utf8")))).toEqual(expected);
});
