import { BackupsSection } from "@/backups";
import { useObservable } from "@/lib/observable/observable";
import { WorkspaceRestoreGate } from "@/settings";
import { Button } from "@/ui";
import { BackupServer } from "../backups/backup-server";
import type { ScriptedState } from "../server/scripted-state";

const server = new BackupServer();

/**
 * The backups section at the width of the settings dialog. The app's own dialog omits this section. Reloading completes
 * a restore.
 */
export function Screen() {
  return (
    <WorkspaceRestoreGate>
      <main className="mx-auto w-full max-w-160 space-y-4 p-4 md:p-6">
        <BackupsSection />
      </main>
    </WorkspaceRestoreGate>
  );
}

export function setUpServer(state: ScriptedState): void {
  server.registerRoutes(state);
}

export function ServerControls() {
  const { isBusy } = useObservable(server.settings);
  return (
    <>
      <Button aria-pressed={isBusy} onClick={() => server.settings.change({ isBusy: !isBusy })}>
        Another backup is running
      </Button>
      <Button onClick={() => server.dropUploads()}>Forget uploads</Button>
    </>
  );
}
