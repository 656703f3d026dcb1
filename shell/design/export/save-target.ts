import { access } from "node:fs/promises";
import { basename, dirname, extname } from "node:path";
import { replaceFile } from "@shared/files/atomic-write";
import type { Dialogs } from "../../host/dialogs/dialogs";
import { downloadsFolder } from "../../host/system";

const MAX_NAME = 80;
const REPLACE = "Replace";

/** What to tell the user about the errors of the file system, by their codes. */
export const SAVE_ERRORS: Readonly<Record<string, string>> = {
  EACCES: "this folder is read-only",
  EPERM: "this folder is read-only",
  EROFS: "this disk is read-only",
  ENOENT: "this folder no longer exists",
  ENOSPC: "the disk is full",
  EISDIR: "a folder has that name",
  ENAMETOOLONG: "that name is too long",
};

/** Converts a board's name to a file name that every file system accepts. */
export function exportFileName(name: string): string {
  return (
    name
      .replace(/[\\/:*?"<>|]+/g, " ")
      .trim()
      .slice(0, MAX_NAME) || "Design"
  );
}

/**
 * Asks the user where to save. Asks again if they decline to replace an existing file. Resolves to undefined if they
 * cancel.
 */
export async function chooseExportFile(
  dialogs: Dialogs,
  { name, extension }: { readonly name: string; readonly extension: string },
): Promise<string | undefined> {
  for (let folder = downloadsFolder(), suggestion = `${name}.${extension}`; ; ) {
    const chosen = await dialogs.chooseFileToSave({ folder, name: suggestion });
    if (!chosen) return undefined;
    // A name such as "Login v1.2" has no extension yet, although it contains a dot.
    const file = extname(chosen).toLowerCase() === `.${extension}` ? chosen : `${chosen}.${extension}`;
    const isFree = await access(file).then(
      () => false,
      () => true,
    );
    if (isFree) return file;
    [folder, suggestion] = [dirname(file), basename(file)];
    const pressed = await dialogs.showMessage({
      title: "Replace file",
      message: `${suggestion} already exists`,
      detail: "Replacing it overwrites its content.",
      buttons: ["Choose another name", REPLACE],
    });
    if (pressed === REPLACE) return file;
    if (!pressed) return undefined;
  }
}

/** Writes the file atomically. Error messages are meant for the user. */
export async function saveExport(file: string, content: string | Uint8Array): Promise<void> {
  try {
    await replaceFile(file, content);
  } catch (error) {
    const { code = "", message } = error as NodeJS.ErrnoException;
    throw new Error(`Couldn't save ${basename(file)}: ${SAVE_ERRORS[code] ?? message}`);
  }
}
