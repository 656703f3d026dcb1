import { desktopBridge } from "@/lib/bridge/bridge";
import type { ComputerExecution } from "@/lib/records/computer";

/** Tells where a file lies, for a bot that works on this very computer and can read it there. */
export async function localPathsFor(
  execution: ComputerExecution | undefined,
): Promise<((file: File) => Promise<string>) | undefined> {
  const { localComputer, getPathForFile } = desktopBridge() ?? {};
  if (!execution || !localComputer || !getPathForFile) return undefined;
  const { deviceId } = await localComputer.status();
  return deviceId === execution.deviceId ? getPathForFile : undefined;
}
