import { useEffect, useEffectEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { useAction } from "@/lib/local-api/use-action";
import { Banner, Button } from "@/ui";

/** On macOS, asks for the permissions that bots need to control this computer, until they are granted. */
export function MacPermissionsPrompt() {
  const { host, localComputer } = useCapabilities().capabilities;
  return host.platform === "darwin" && !localComputer.available && <PermissionsPrompt />;
}

function PermissionsPrompt() {
  const retrying = useAction();
  const opening = useAction();
  /** Whether the user was sent to System Settings. If so, the permissions are checked again when they return. */
  const [isAway, setAway] = useState(false);
  const retry = () => {
    opening.clearError();
    return retrying.run(async () => desktopBridge()?.localControl?.retry());
  };
  const retryOnReturn = useEffectEvent(() => {
    if (document.visibilityState !== "visible") return;
    setAway(false);
    void retry();
  });
  useEffect(() => {
    if (!isAway) return undefined;
    const listening = new AbortController();
    const { signal } = listening;
    const handleReturn = () => retryOnReturn();
    window.addEventListener("focus", handleReturn, { signal });
    document.addEventListener("visibilitychange", handleReturn, { signal });
    return () => listening.abort();
  }, [isAway]);

  function openSettings() {
    retrying.clearError();
    setAway(true);
    void opening.run(async () => {
      try {
        await desktopBridge()?.permOpenSettings?.("accessibility");
        await desktopBridge()?.permOpenSettings?.("screen");
      } catch (error) {
        setAway(false);
        throw error;
      }
    });
  }

  return (
    <Banner tone="warning">
      <h3 className="font-medium">Allow control of this computer</h3>
      <p className="mt-1">
        Orvane Zoravar needs Accessibility and Screen Recording in System Settings before a bot can use this Mac. After
        you grant both, click Retry — macOS may still ask you to relaunch the app.
      </p>
      {(retrying.error || opening.error) && <p className="mt-1 text-danger">{retrying.error || opening.error}</p>}
      <div className="mt-2 flex flex-wrap gap-2">
        <Button disabled={retrying.isRunning} onClick={openSettings}>
          Open System Settings
        </Button>
        <Button busy={retrying.isRunning} onClick={() => void retry()}>
          Retry
        </Button>
      </div>
    </Banner>
  );
}
