import { Phone } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { tourPending } from "@/lib/onboarding/onboarding-record";
import { haptic } from "@/lib/phone/haptic";
import type { Bot } from "@/lib/records/bot";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { useAppStore } from "@/store";
import { Button, IconButton } from "@/ui";
import { requestLiveCall } from "./request-live-call";

interface CallButtonProps {
  readonly bot: Pick<Bot, "id" | "name">;
}

/** The header's button for a call. On a narrow header only its icon shows. */
export function FaceToFaceButton({ bot: { id, name } }: CallButtonProps) {
  const label = translate("faceToFace.withName", { name });
  return (
    <Button
      variant="plain"
      data-testid="face-to-face"
      title={label}
      aria-label={label}
      icon={<Phone />}
      onClick={() => requestLiveCall(id)}
    >
      <span className="@max-4xl:sr-only">{translate("faceToFace.button")}</span>
    </Button>
  );
}

const TIP_KEY = "orvane.live.tipSeen";

/** The phone composer's button for a call. A tip above it explains calls once, until the next click or key press. */
export function FaceToFaceTip({ bot: { id, name } }: CallButtonProps) {
  const [isTipSeen, setTipSeen] = useState(() => readStoredText(TIP_KEY) === "1");
  const isTourPending = useAppStore(({ config }) => tourPending(config?.onboarding));
  const isTipShown = !isTipSeen && !isTourPending;
  const label = translate("faceToFace.withName", { name });
  const tip = useRef<HTMLButtonElement>(null);

  useEffect(() => {
    if (!isTipShown) return undefined;
    function closeTip() {
      if (tip.current?.closest("[inert]")) return; // The chat is not on screen yet.
      writeStoredText(TIP_KEY, "1");
      setTipSeen(true);
    }
    const listeners = new AbortController();
    // Listen in the capture phase, in which the chat is still inert during the click that opens it. That click must not
    // close the tip.
    const options = { capture: true, signal: listeners.signal };
    window.addEventListener("click", closeTip, options);
    window.addEventListener("keydown", closeTip, options);
    return () => listeners.abort();
  }, [isTipShown]);

  return (
    <span className="relative">
      {isTipShown && (
        <button
          ref={tip}
          type="button"
          data-testid="live-tip"
          className="absolute end-0 bottom-[calc(100%+4rem)] z-10 w-64 rounded-lg bg-card px-3.5 py-2.5 text-start shadow-md transition-opacity starting:opacity-0"
        >
          <strong className="block">{label}</strong>
          <span className="text-ink-secondary text-sm">{translate("faceToFace.tip")}</span>
        </button>
      )}
      <IconButton
        data-testid="live-composer"
        icon={<Phone />}
        label={label}
        variant="accent"
        size="large"
        className="ms-1 rounded-full!"
        onClick={() => {
          haptic();
          requestLiveCall(id);
        }}
      />
    </span>
  );
}
