import { desktopBridge } from "@/lib/bridge/bridge";

/** Reveals a file of this computer in the file manager. Rejects if it is gone. */
export async function showInFolder(path: string): Promise<void> {
  if (!(await desktopBridge()?.showInFolder?.(path))) throw new Error(`${path} is no longer there`);
}
