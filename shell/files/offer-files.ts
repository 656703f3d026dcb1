import { homedir } from "node:os";
import { basename, dirname } from "node:path";
import type { Dialogs } from "../host/dialogs/dialogs";
import type { PageMessages } from "../host/page-messages";
import { downloadsFolder, showInFileManager } from "../host/system";
import { withBotFile } from "./bot-file";
import { putUnderFreeName, suggestName } from "./free-name";

/** Lets the person keep a copy of a file that a bot made on this computer. */
export function offerFiles(page: PageMessages, dialogs: Dialogs): void {
  page.handle("zoravar:save-file", (path) =>
    withBotFile(path, homedir(), async (file) => {
      const folder = downloadsFolder();
      const chosen = await dialogs.chooseFileToSave({ folder, name: suggestName(folder, file.name) });
      if (!chosen) return null;
      const saved = await putUnderFreeName(dirname(chosen), basename(chosen), file.copyTo);
      // The copy is there, whether or not a file manager can show it.
      showInFileManager(saved).catch(() => {});
      return saved;
    }),
  );
}
