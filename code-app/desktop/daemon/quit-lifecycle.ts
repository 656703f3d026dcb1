import type { QuitStop } from "@shared/code/desktop-modules";

export async function stopDaemonOnQuit({ settings, isOwnDaemonRunning, stopDaemon }: QuitStop): Promise<void> {
  if (isOwnDaemonRunning() && !settings.read().keepRunningAfterQuit) await stopDaemon();
}
