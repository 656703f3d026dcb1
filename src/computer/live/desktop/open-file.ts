import { ignored } from "@shared/errors/ignored";
import { showIfLocal } from "@/lib/files/show-in-folder";
import { openWorkspaceFile } from "@/lib/workspace/open-file";

/**
 * Opens a file that the bot used. The system's file manager shows a file on this computer, because the Files view has
 * only those of the cloud computer.
 */
export async function openTouchedFile(path: string): Promise<void> {
  if (!(await showIfLocal(path).catch(ignored("the Files view has more to say", false)))) openWorkspaceFile(path);
}
