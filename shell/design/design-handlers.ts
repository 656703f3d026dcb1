import { basename } from "node:path";
import { IMAGE_SIZE_ERROR, MAX_ASSET_BYTES } from "@shared/design/limits";
import { ignored } from "@shared/errors/ignored";
import type { Dialogs } from "../host/dialogs/dialogs";
import type { PageMessages } from "../host/page-messages";
import { showInFileManager } from "../host/system";
import { readBytes } from "./design-files";
import { IMAGE_FILTER } from "./design-images";
import type { DesignStore } from "./design-store";
import type { DesignMirrors } from "./mirror/design-mirrors";
import { manifestPath } from "./read-design";

/** Registers the channels through which the design editor reaches its folder. */
export function registerDesignHandlers(
  page: PageMessages,
  dialogs: Dialogs,
  { store, mirrors }: { readonly store: DesignStore; readonly mirrors: DesignMirrors },
): void {
  page.handle("design:recent", store.recent);
  page.handle("design:choose", async () => {
    const folder = await dialogs.chooseFolder({ title: "Choose a folder for your design" });
    return folder ? store.adopt(folder) : null;
  });
  page.handle("design:reopen", store.reopen);
  page.handle("design:open", async (folder, skippedBoards) => {
    const design = await store.open(folder, skippedBoards);
    mirrors.start(folder).catch(ignored("the design works without its mirror"));
    return design;
  });
  page.handle("design:reveal", async (folder) => {
    const recent = (await store.recent()).find((candidate) => candidate === folder);
    if (recent) await showInFileManager(manifestPath(recent));
    return recent !== undefined;
  });

  page.handle("design:write-artboard", store.writeArtboard);
  page.handle("design:delete-artboard", store.deleteArtboard);
  page.handle("design:write-manifest", store.writeManifest);
  page.handle("design:write-tokens", store.writeTokens);
  page.handle("design:watch", (folder) => store.watch(folder, (change) => page.send("design:changed", change)));
  page.handle("design:unwatch", async () => {
    await store.unwatch();
    return true;
  });

  page.handle("design:pick-image", async (folder) => {
    const file = await dialogs.chooseFileToOpen({ title: "Choose an image", filter: IMAGE_FILTER });
    if (!file) return null;
    const bytes = await readBytes(file, MAX_ASSET_BYTES, IMAGE_SIZE_ERROR);
    if (!bytes) throw new Error(`${basename(file)} no longer exists`);
    return store.writeAsset(folder, basename(file), bytes);
  });
  page.handle("design:save-image", store.writeAsset);
  page.handle("design:read-asset", store.readAsset);
  page.handle("design:read-image", store.readImage);
}
