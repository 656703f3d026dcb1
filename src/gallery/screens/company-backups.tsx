import { BackupsSection } from "@/backups";
import { Button } from "@/ui";
import { BackupServer } from "../backups/backup-server";
import { ScriptedCompany } from "../backups/scripted-company";
import type { ScriptedState } from "../server/scripted-state";

const company = new ScriptedCompany();
company.installBridge();

/** The backups section on a desktop that an organisation manages, which adds a card for the company. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 space-y-4 p-4 md:p-6">
      <BackupsSection />
    </main>
  );
}

export function setUpServer(state: ScriptedState): void {
  new BackupServer().registerRoutes(state);
}

export function ServerControls() {
  return <Button onClick={() => company.switchAccount()}>Switch account</Button>;
}
