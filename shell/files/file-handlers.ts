import { homedir } from "node:os";
import { basename, dirname } from "node:path";
import { ignored } from "@shared/errors/ignored";
import type { Dialogs } from "../host/dialogs/dialogs";
import type { PageMessages } from "../host/page-messages";
import { downloadsFolder, showInFileManager } from "../host/system";
import { defaultSaveName, putUnderFreeName } from "./free-name";
import { withSavableFile } from "./savable-file";

/** Registers the channel that saves a copy of a local file created by a bot. */
export function registerFileHandlers(page: PageMessages, dialogs: Dialogs): void {
  page.handle("zoravar:save-file", (path) =>
    withSavableFile(path, homedir(), async (file) => {
      const folder = downloadsFolder();
      const chosen = await dialogs.chooseFileToSave({ folder, name: defaultSaveName(folder, file.name) });
      if (!chosen) return null;
      const saved = await putUnderFreeName(dirname(chosen), basename(chosen), file.copyTo);
      showInFileManager(saved).catch(ignored("the copy is saved, and the page shows where"));
      return saved;
    }),
  );
}
