import { FleetSettingsPage } from "@/server-workspaces";
import { FleetServer } from "../administration/fleet-server";
import type { ScriptedState } from "../server/scripted-state";

export function setUpServer(state: ScriptedState): void {
  new FleetServer(state);
}

/** The workspaces section, in the width of the settings dialog, which does not include it. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 p-4 md:p-6">
      <FleetSettingsPage />
    </main>
  );
}
