import { UsageSettingsPage } from "@/settings/usage/usage-settings-page";
import type { ScriptedState } from "../server/scripted-state";
import { registerUsageServer } from "../usage/usage-server";

/** The Usage section in a workspace whose edition supports spending limits and resale prices. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 space-y-4 p-4 md:p-6">
      <UsageSettingsPage />
    </main>
  );
}

export function setUpServer(state: ScriptedState): void {
  registerUsageServer(state);
}
