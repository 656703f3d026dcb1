import { decodeUrlPart } from "@shared/links/decode-url-part";
import { desktopBridge } from "@/lib/bridge/bridge";
import { canShowInFolder, referredPath } from "@/lib/links/local-path";

/** Reveals a local file in the system's file manager. Rejects if the file no longer exists. */
export async function showInFolder(path: string): Promise<void> {
  if (!(await reveal(path))) throw new Error(`${path} is no longer there`);
}

/** Like `showInFolder`, for the path in a link. */
export async function showLinkedFile(path: string): Promise<void> {
  if (!(await revealLinked(path))) throw new Error(`${referredPath(path)} is no longer there`);
}

/**
 * Like `showLinkedFile`, but returns false if the file is not on this computer, as with files of the cloud computer.
 */
export async function showIfLocal(path: string): Promise<boolean> {
  return canShowInFolder(referredPath(path)) && revealLinked(path);
}

/** Tries the path as written first, because a file's name can contain "%20" or "#" itself. */
async function revealLinked(path: string): Promise<boolean> {
  return (await reveal(path)) || (await reveal(decodeUrlPart(path) ?? path)) || reveal(referredPath(path));
}

async function reveal(path: string): Promise<boolean> {
  return (await desktopBridge()?.showInFolder?.(path)) ?? false;
}
