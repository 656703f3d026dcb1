import { showInFolder } from "@/lib/files/show-in-folder";
import { canShowInFolder } from "@/lib/links/local-path";
import { openWorkspaceFile } from "@/lib/workspace/open-file";

/**
 * Opens a file that the bot used. The system's file manager shows a file on this computer, because the Files view has
 * only those of the cloud computer.
 */
export async function openTouchedFile(path: string): Promise<void> {
  const isShown =
    canShowInFolder(path) &&
    (await showInFolder(path).then(
      () => true,
      () => false,
    ));
  if (!isShown) openWorkspaceFile(path);
}
