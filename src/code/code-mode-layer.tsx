import { ignored } from "@shared/errors/ignored";
import { Suspense, useEffect } from "react";
import { codeModeAvailable, designModeAvailable, setAppMode, useAppMode } from "@/lib/app-mode/app-mode";
import { followCodeNews } from "@/lib/app-mode/code-news";
import { desktopBridge } from "@/lib/bridge/bridge";
import { lazy } from "@/lib/language/use-language";

const CodeModeGate = lazy(async () => ({ default: (await import("./code-mode-gate")).CodeModeGate }));

/** Keeps the app mode in step with the shell's code view, and renders the gate while the mode is Code. */
export function CodeModeLayer() {
  const mode = useAppMode();
  useEffect(() => {
    const code = desktopBridge()?.code;
    if (!code || !codeModeAvailable()) return;
    const enterCodeMode = () => setAppMode("code");
    const subscriptions = [
      followCodeNews(code),
      code.onShown(enterCodeMode),
      code.onHidden((next) => setAppMode(next === "design" && designModeAvailable() ? "design" : "orvane")),
    ];
    // The shell may have opened the code view before this page subscribed.
    code.isVisible().then((isVisible) => isVisible && enterCodeMode(), ignored("the app mode stays as it is"));
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, []);
  return <Suspense>{mode === "code" && <CodeModeGate />}</Suspense>;
}
