import { type ReactNode, useEffect, useState } from "react";
import { signOut } from "../state/account";
import { host } from "../state/host";
import { attempt, usePageState } from "../state/store";
import { Button } from "../ui/controls";
import { COLUMN, Header } from "../ui/layout";

const KEEP_RUNNING = "Leave the daemon running";

export function SettingsScreen() {
  const { user } = usePageState();
  const [keepsRunning, setKeepsRunning] = useState<boolean>();
  const [isSigningOut, setSigningOut] = useState(false);
  useEffect(() => {
    attempt(async () => {
      const settings = await host.invoke<{ keepRunningAfterQuit: boolean }>("havrel:invoke", "get_settings");
      setKeepsRunning(settings.keepRunningAfterQuit);
    });
  }, []);

  async function toggle() {
    await host.invoke("havrel:invoke", "set_settings", { keepRunningAfterQuit: !keepsRunning });
    setKeepsRunning(!keepsRunning);
  }
  async function leave() {
    setSigningOut(true);
    setSigningOut(await attempt(signOut));
  }
  return (
    <>
      <Header title="Settings" />
      <div className={`${COLUMN} py-6`}>
        <div className="divide-y divide-hairline rounded-lg border border-hairline">
          <Row title={KEEP_RUNNING} reason="Chats keep working after you quit Orvane.">
            <button
              type="button"
              role="switch"
              aria-label={KEEP_RUNNING}
              aria-checked={keepsRunning === true}
              disabled={keepsRunning === undefined}
              onClick={() => attempt(toggle)}
              className="group h-6 w-10 flex-none rounded-full bg-control p-1 transition-colors aria-checked:bg-accent"
            >
              <span className="block size-4 rounded-full bg-app transition-transform group-aria-checked:translate-x-4" />
            </button>
          </Row>
          <Row title={user?.email || "Account"} reason="Code and Orvane share one sign-in. Signing out ends both.">
            <Button disabled={isSigningOut} onClick={leave}>
              {isSigningOut ? "Signing out…" : "Sign out"}
            </Button>
          </Row>
        </div>
      </div>
    </>
  );
}

function Row({ title, reason, children }: { title: string; reason: string; children: ReactNode }) {
  return (
    <div className="flex items-center gap-4 px-4 py-3">
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{title}</p>
        <p className="text-sm text-ink-secondary">{reason}</p>
      </div>
      {children}
    </div>
  );
}
