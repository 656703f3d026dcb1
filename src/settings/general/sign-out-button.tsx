import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { signOut } from "@/lib/session/identity";
import { Button, SettingRow } from "@/ui";

export function SignOutButton() {
  const leaving = useAction();
  // Reload even after a failure, so that the user's data does not stay on screen.
  const signOutAndReload = () => leaving.run(() => signOut().finally(() => location.replace("/")));
  return (
    <SettingRow title={translate("sidebar.menu.signOut")} subtitle={translate("settings.account.signOutSubtitle")}>
      <Button disabled={leaving.isRunning} onClick={signOutAndReload}>
        {translate(leaving.isRunning ? "phone.signOutBusy" : "sidebar.menu.signOut")}
      </Button>
    </SettingRow>
  );
}
