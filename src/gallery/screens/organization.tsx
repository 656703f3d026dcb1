import { OrganizationSettings } from "@/organization";
import { Button } from "@/ui";
import { ScriptedOrganization } from "../administration/scripted-organization";

const shell = new ScriptedOrganization();
shell.installBridge();

/** The organisation section at the width of the settings dialog. The app's own dialog omits this section. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 space-y-4 p-4 md:p-6">
      <OrganizationSettings />
    </main>
  );
}

export function ServerControls() {
  return (
    <>
      <Button onClick={() => shell.pushStatus("connected")}>Connect</Button>
      <Button onClick={() => shell.pushStatus("reauth-required")}>Require a new sign-in</Button>
      <Button onClick={() => shell.pushStatus("unavailable")}>Make it unavailable</Button>
    </>
  );
}
