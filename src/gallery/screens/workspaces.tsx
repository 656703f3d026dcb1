import { FleetSettingsPage } from "@/server-workspaces";
import { FleetServer } from "../administration/fleet-server";
import type { ScriptedState } from "../server/scripted-state";

export function setUpServer(state: ScriptedState): void {
  new FleetServer(state);
}

/** The workspaces section at the width of the settings dialog. The app's own dialog omits this section. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 p-4 md:p-6">
      <FleetSettingsPage />
    </main>
  );
}
