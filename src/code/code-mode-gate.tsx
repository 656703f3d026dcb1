import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { markAppMode } from "@/lib/app-mode/mode-marker";
import { desktopBridge } from "@/lib/bridge/bridge";
import { Button } from "@/ui";

const REFUSALS: Readonly<Record<string, string>> = {
  "no-bridge": "Code is only available in the Orvane desktop app.",
  "needs-email":
    "Code uses your Orvane account. You're signed in with an access key: sign out, then sign in with your email to use Code.",
  "not-built": "Orvane Code isn't built on this computer yet.",
  off: "Code is turned off in this build.",
};
const FAILED = "Orvane Code couldn't start. Try again after restarting Orvane.";

/** Asks the shell to show the code view over the window, and shows the error if that fails. */
export function CodeModeGate() {
  const [refusal, setRefusal] = useState<string>();
  useEffect(() => {
    const code = desktopBridge()?.code;
    if (!code) return setRefusal("no-bridge");
    const ending = new AbortController();
    const showRefusal = (reason: string) => {
      if (ending.signal.aborted) return;
      if (reason === "signed-out") setAppMode("orvane");
      else setRefusal(reason);
    };
    const unmark = markAppMode("code");
    code.show().then(
      (result) => result.ok || showRefusal(result.reason),
      () => showRefusal("failed"),
    );
    return () => {
      ending.abort();
      unmark();
      code.hide().catch(ignored("the window is closing"));
    };
  }, []);
  return (
    <div className="fixed inset-0 z-40 grid place-items-center bg-app p-6">
      {refusal && (
        <div role="alert" className="flex max-w-md flex-col items-center gap-2 text-center">
          <h1 className="text-2xl font-semibold">Code isn't ready</h1>
          <p className="text-ink-secondary">{REFUSALS[refusal] ?? FAILED}</p>
          <Button autoFocus variant="accent" size="large" className="mt-3" onClick={() => setAppMode("orvane")}>
            Back to Orvane
          </Button>
        </div>
      )}
    </div>
  );
}
