import { useState } from "react";
import { ConnectionsSettings } from "@/provider-keys/connections-settings";
import { Button } from "@/ui";
import { ProviderServer } from "../providers/provider-server";
import type { ScriptedState } from "../server/scripted-state";

let server: ProviderServer;

export function setUpServer(state: ScriptedState): void {
  server = new ProviderServer(state);
}

/** Simulates a desktop shell that stores some of the keys itself. */
export function ServerControls() {
  const [stored, setStored] = useState<readonly string[]>();
  function toggleVault() {
    setStored(stored ? undefined : []);
    globalThis.vyr = stored
      ? undefined
      : {
          setCredential: async (name, value) => {
            server.setCredential(name, value);
            setStored((names = []) => [...names, name]);
          },
        };
  }
  return (
    <>
      {stored && stored.length > 0 && <output>The shell stored {stored.join(", ")}</output>}
      <Button aria-pressed={stored !== undefined} onClick={toggleVault}>
        Desktop shell
      </Button>
    </>
  );
}

/** The provider keys section at the width of the settings dialog. The app's own dialog omits this section. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 p-4 md:p-6">
      <ConnectionsSettings />
    </main>
  );
}
