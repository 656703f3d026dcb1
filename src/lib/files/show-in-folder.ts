import { desktopBridge } from "@/lib/bridge/bridge";

/** Reveals a local file in the system's file manager. Rejects if the file no longer exists. */
export async function showInFolder(path: string): Promise<void> {
  if (!(await desktopBridge()?.showInFolder?.(path))) throw new Error(`${path} is no longer there`);
}
