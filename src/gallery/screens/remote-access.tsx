import { useObservable } from "@/lib/observable/observable";
import { RemoteAccessSection } from "@/remote-access";
import { Button } from "@/ui";
import { CompanionControls } from "../remote-access/companion-controls";
import { DomainServer } from "../remote-access/domain-server";
import { PairingServer } from "../remote-access/pairing-server";
import { ScriptedShell } from "../remote-access/scripted-shell";

const shell = new ScriptedShell();
const server = new PairingServer();

/** The remote access section at the width of the settings dialog. The app's own dialog omits this section. */
export function Screen() {
  // Remount the section when the session's scope changes, because it reads the scope only once.
  const { isChatOnly } = useObservable(server.settings);
  return (
    <main key={String(isChatOnly)} className="mx-auto w-full max-w-160 space-y-4 p-4 md:p-6">
      <RemoteAccessSection />
    </main>
  );
}

export function setUpServer(): void {
  shell.installBridge();
  server.registerRoutes();
  new DomainServer().registerRoutes();
}

export function ServerControls() {
  const { isChatOnly, hasPublicAddress } = useObservable(server.settings);
  return (
    <>
      <CompanionControls shell={shell} />
      <Button aria-pressed={isChatOnly} onClick={() => server.settings.change({ isChatOnly: !isChatOnly })}>
        Chat-only session
      </Button>
      <Button
        aria-pressed={hasPublicAddress}
        onClick={() => server.settings.change({ hasPublicAddress: !hasPublicAddress })}
      >
        Public address
      </Button>
      <Button onClick={() => server.pairDevice("Safari on iPhone")}>Use the server code</Button>
    </>
  );
}
