import { useEffect, useState } from "react";
import { signOut } from "../state/account";
import { host } from "../state/host";
import { runAction, usePageState } from "../state/store";
import { Button, Switch } from "../ui/controls";
import { COLUMN, Header, SettingRow } from "../ui/layout";
import { PhoneAccessRows } from "./phone-access-rows";

const KEEP_RUNNING = "Leave the daemon running";

export function SettingsScreen() {
  const { user } = usePageState();
  const [keepsRunning, setKeepsRunning] = useState<boolean>();
  const [isSigningOut, setSigningOut] = useState(false);
  useEffect(() => {
    runAction(async () => {
      const settings = await host.invoke<{ keepRunningAfterQuit: boolean }>("havrel:invoke", "get_settings");
      setKeepsRunning(settings.keepRunningAfterQuit);
    }, "read settings");
  }, []);

  async function setKeepRunning(isOn: boolean) {
    await host.invoke("havrel:invoke", "set_settings", { keepRunningAfterQuit: isOn });
    setKeepsRunning(isOn);
  }
  async function signOutAndLeave() {
    setSigningOut(true);
    setSigningOut(await runAction(signOut, "sign out"));
  }
  return (
    <>
      <Header title="Settings" />
      <div className="min-h-0 flex-1 overflow-y-auto">
        <div className={`${COLUMN} py-6`}>
          <div className="divide-y divide-hairline rounded-lg border border-hairline">
            <SettingRow title={KEEP_RUNNING} reason="Chats keep working after you quit Orvane.">
              <Switch
                label={KEEP_RUNNING}
                isOn={keepsRunning}
                onChange={(isOn) => runAction(() => setKeepRunning(isOn), KEEP_RUNNING)}
              />
            </SettingRow>
            <PhoneAccessRows />
            <SettingRow
              title={user?.email || "Account"}
              reason="Code and Orvane share one sign-in. Signing out ends both."
            >
              <Button disabled={isSigningOut} onClick={signOutAndLeave}>
                {isSigningOut ? "Signing out…" : "Sign out"}
              </Button>
            </SettingRow>
          </div>
        </div>
      </div>
    </>
  );
}
