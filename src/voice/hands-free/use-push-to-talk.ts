import { ignored } from "@shared/errors/ignored";
import { useEffect, useEffectEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";

const CHORD_KEYS = ["Alt", "Control"];

function isPushToTalkChord({ key, altKey, ctrlKey, repeat }: KeyboardEvent): boolean {
  return CHORD_KEYS.includes(key) && altKey && ctrlKey && !repeat;
}

/** Lets the user talk while they hold Alt and Control. Returns whether they do. */
export function usePushToTalk(isEnabled: boolean, onFail: () => void): boolean {
  const [isHeld, setHeld] = useState(false);
  const handleFailure = useEffectEvent(() => {
    setHeld(false);
    onFail();
  });
  useEffect(() => {
    const { speechStart, speechFinish } = desktopBridge() ?? {};
    if (!isEnabled || !speechFinish) return undefined;
    const ending = new AbortController();
    const { signal } = ending;
    let isDown = false;
    const handleKeyDown = (event: KeyboardEvent) => {
      if (isDown || !isPushToTalkChord(event)) return;
      event.preventDefault();
      isDown = true;
      setHeld(true);
      speechStart?.().catch(() => {
        isDown = false;
        handleFailure();
      });
    };
    const release = () => {
      if (!isDown) return;
      isDown = false;
      setHeld(false);
      speechFinish().catch(ignored("the end of the dictation reports it"));
    };
    addEventListener("keydown", handleKeyDown, { signal });
    addEventListener("keyup", ({ altKey, ctrlKey }) => (altKey && ctrlKey ? undefined : release()), { signal });
    addEventListener("blur", release, { signal });
    return () => {
      ending.abort();
      setHeld(false);
    };
  }, [isEnabled]);
  return isHeld;
}
