import { Hand, Mic, MicOff } from "lucide-react";
import { type KeyboardEvent, type PointerEvent, type ReactNode, useEffect } from "react";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { classNames } from "@/ui/class-names";
import type { LiveCall, LiveCallView } from "../live-call";

export interface CallButtonProps {
  readonly label: string;
  readonly icon: ReactNode;
  readonly onClick: () => void;
  readonly disabled?: boolean;
  readonly active?: boolean;
  readonly danger?: boolean;
}

/** A round button of the phone's call, with its label below. */
export function CallButton({ label, icon, onClick, disabled, active, danger }: CallButtonProps) {
  return (
    <button
      type="button"
      disabled={disabled}
      className="flex w-20 flex-col items-center gap-2 text-sm disabled:opacity-45"
      onClick={onClick}
    >
      <span
        className={classNames(
          "grid size-15.5 place-items-center rounded-full transition-colors [&_svg]:size-6",
          danger && "bg-danger text-danger-ink",
          active && "bg-ink text-app",
          !danger && !active && "bg-raised",
        )}
      >
        {icon}
      </span>
      {label}
    </button>
  );
}

interface ControlProps {
  readonly call: LiveCall;
  readonly view: LiveCallView;
  readonly isLarge?: boolean;
}

/** Turns the microphone off and on. A ring around it follows the user's voice. */
export function MuteToggle({ call, view: { phase, isMuted }, isLarge }: ControlProps) {
  const label = translate(isMuted ? "faceToFace.unmute" : "faceToFace.mute");
  const Icon = isMuted ? MicOff : Mic;
  return (
    <span className="relative grid place-items-center">
      {!isMuted && (
        <span
          aria-hidden="true"
          className="absolute inset-0 scale-[calc(1+0.35*var(--microphone-level,0))] rounded-full bg-success opacity-[min(0.9,2.2*var(--microphone-level,0))]"
        />
      )}
      <button
        type="button"
        title={label}
        aria-label={label}
        disabled={phase !== "live"}
        className={classNames(
          "relative grid place-items-center rounded-full transition-colors disabled:text-ink-tertiary",
          isLarge ? "size-20 [&_svg]:size-8" : "size-13 [&_svg]:size-5",
          isMuted ? "bg-ink text-app" : "bg-raised enabled:hover:bg-raised-hover",
        )}
        onClick={() => {
          haptic();
          call.toggleMuted();
        }}
      >
        <Icon />
      </button>
    </span>
  );
}

/** Opens the microphone while it is pressed, by pointer or with Space or Enter. */
export function HoldToTalkButton({ call, view, isLarge }: ControlProps) {
  const isTalking = view.call.personTalking;
  useEffect(() => {
    const ending = new AbortController();
    const { signal } = ending;
    const releaseWhenHidden = () => document.hidden && call.stopTalking();
    addEventListener("blur", call.stopTalking, { signal });
    addEventListener("pointerup", call.stopTalking, { signal });
    document.addEventListener("visibilitychange", releaseWhenHidden, { signal });
    return () => {
      ending.abort();
      call.stopTalking();
    };
  }, [call]);

  function handlePointerDown({ currentTarget, pointerId }: PointerEvent<HTMLElement>) {
    currentTarget.setPointerCapture(pointerId);
    haptic();
    call.startTalking();
  }
  function handleKey(event: KeyboardEvent) {
    if (event.key !== " " && event.key !== "Enter") return;
    event.preventDefault();
    if (event.type === "keyup") call.stopTalking();
    else call.startTalking();
  }
  return (
    <button
      type="button"
      disabled={view.phase !== "live"}
      className={classNames(
        "select-none rounded-full font-medium transition-[background-color,color,scale] disabled:opacity-45",
        isLarge
          ? "grid size-26 touch-none place-items-center [&_svg]:size-9"
          : "inline-flex h-13 items-center gap-2 px-6",
        isTalking ? "bg-accent text-accent-ink" : "bg-raised enabled:hover:bg-raised-hover",
        isTalking && isLarge && "scale-108",
      )}
      aria-label={translate("faceToFace.holdToTalk")}
      onPointerDown={handlePointerDown}
      onPointerUp={call.stopTalking}
      onPointerCancel={call.stopTalking}
      onLostPointerCapture={call.stopTalking}
      onBlur={call.stopTalking}
      onKeyDown={handleKey}
      onKeyUp={handleKey}
    >
      <Hand />
      {!isLarge && translate("faceToFace.holdToTalk")}
    </button>
  );
}
