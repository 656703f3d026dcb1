import { homedir } from "node:os";
import { basename, dirname } from "node:path";
import type { Dialogs } from "../host/dialogs/dialogs";
import type { PageMessages } from "../host/page-messages";
import { downloadsFolder, showInFileManager } from "../host/system";
import { withBotFile } from "./bot-file";
import { putUnderFreeName, suggestName } from "./free-name";

/** Registers the channel that saves a copy of a local file created by a bot. */
export function offerFiles(page: PageMessages, dialogs: Dialogs): void {
  page.handle("zoravar:save-file", (path) =>
    withBotFile(path, homedir(), async (file) => {
      const folder = downloadsFolder();
      const chosen = await dialogs.chooseFileToSave({ folder, name: suggestName(folder, file.name) });
      if (!chosen) return null;
      const saved = await putUnderFreeName(dirname(chosen), basename(chosen), file.copyTo);
      // The copy is saved even if no file manager can reveal it.
      showInFileManager(saved).catch(() => {});
      return saved;
    }),
  );
}
