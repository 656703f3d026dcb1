import { decodeUrlPart } from "@shared/links/decode-url-part";
import { desktopBridge } from "@/lib/bridge/bridge";
import { referredPath } from "@/lib/links/local-path";

/** Reveals a local file in the system's file manager. Rejects if the file no longer exists. */
export async function showInFolder(path: string): Promise<void> {
  if (!(await reveal(path))) throw new Error(`${path} is no longer there`);
}

/**
 * Like `showInFolder`, for the path in a link. It is tried as written first, because a file's name can contain "%20" or
 * "#" itself.
 */
export async function showLinkedFile(path: string): Promise<void> {
  if ((await reveal(path)) || (await reveal(decodeUrlPart(path) ?? path))) return;
  await showInFolder(referredPath(path));
}

async function reveal(path: string): Promise<boolean> {
  return (await desktopBridge()?.showInFolder?.(path)) ?? false;
}
