import { ChevronDown, Mic, MicOff, PhoneOff, Square, Wrench } from "lucide-react";
import { useEffect } from "react";
import { translate } from "@/lib/language/translate";
import { pushBackHandler } from "@/lib/overlays/back-handlers";
import { haptic } from "@/lib/phone/haptic";
import { clockDuration } from "@/lib/time/duration";
import { ElapsedTimer, IconButton, Spinner } from "@/ui";
import { CallButton, HoldToTalkButton, MuteToggle } from "./call-controls";
import { CallFace, CallWords } from "./call-face";
import { callStatusText, toolTurns } from "./call-words";
import type { CallLayoutProps } from "./desktop-call";

const CAPTION_MAX = 260;
const TOOLS_MAX = 6;

export function PhoneCall({ bot, call, view, onMinimize }: CallLayoutProps & { readonly onMinimize: () => void }) {
  const { phase, startedAt, isMuted } = view;
  const { pushToTalk, agentTalking } = view.call;
  const isChecking = phase === "checking";
  // Back minimizes a call that has begun; before that, it cancels the call.
  useEffect(() => (isChecking ? undefined : pushBackHandler(onMinimize)), [isChecking, onMinimize]);

  function interrupt() {
    haptic("medium");
    call.interrupt();
  }
  return (
    <>
      <header className="flex w-full flex-none items-center gap-2 px-2 pt-[max(env(safe-area-inset-top),0.5rem)]">
        <IconButton
          icon={<ChevronDown />}
          label={translate("faceToFace.minimize")}
          size="large"
          disabled={isChecking}
          onClick={onMinimize}
        />
        <div className="min-w-0 flex-1 pe-12 text-center">
          <h1 className="truncate font-semibold text-xl">{bot.name}</h1>
          <p role="status" className="flex items-center justify-center gap-1.5 text-ink-secondary text-sm">
            {(isChecking || phase === "starting" || phase === "ending") && <Spinner className="size-3.5" />}
            <span>
              {callStatusText(view)}
              {phase === "live" && (
                <>
                  {" · "}
                  <ElapsedTimer since={startedAt} format={clockDuration} />
                </>
              )}
              {" · Sonvik"}
            </span>
          </p>
        </div>
      </header>
      <div className="flex min-h-0 w-full flex-1 flex-col items-center justify-center-safe gap-4 overflow-y-auto px-5 py-2">
        <CallFace bot={bot} call={call} view={view} />
        <CallWords view={view} maxLength={CAPTION_MAX} />
      </div>
      <PhoneTools view={view} />
      <footer className="flex w-full flex-none items-start justify-evenly px-4 pt-4 pb-[max(env(safe-area-inset-bottom),1.5rem)]">
        <div className="flex h-30 items-center">
          {pushToTalk ? (
            <CallButton
              label={translate(isMuted ? "faceToFace.unmute" : "faceToFace.mute")}
              icon={isMuted ? <MicOff /> : <Mic />}
              active={isMuted}
              disabled={phase !== "live"}
              onClick={call.toggleMuted}
            />
          ) : (
            <CallButton
              label={translate("faceToFace.stop")}
              icon={<Square />}
              disabled={!agentTalking}
              onClick={interrupt}
            />
          )}
        </div>
        <div className="flex min-h-30 flex-col items-center justify-center gap-2 text-sm">
          {pushToTalk ? (
            <HoldToTalkButton call={call} view={view} isLarge />
          ) : (
            <MuteToggle call={call} view={view} isLarge />
          )}
          <span aria-hidden="true">{translate(micLabel(pushToTalk, isMuted))}</span>
        </div>
        <div className="flex h-30 items-center">
          <CallButton
            label={translate("faceToFace.end")}
            icon={<PhoneOff />}
            danger
            disabled={phase === "ending"}
            onClick={() => {
              haptic();
              call.end();
            }}
          />
        </div>
      </footer>
    </>
  );
}

function micLabel(pushToTalk: boolean, isMuted: boolean) {
  if (isMuted) return "faceToFace.muted";
  return pushToTalk ? "faceToFace.holdToTalk" : "faceToFace.tapToMute";
}

/** The latest tool results, in a row to swipe through. Pressing one that has an image opens the image. */
function PhoneTools({ view: { call } }: Pick<CallLayoutProps, "view">) {
  const turns = toolTurns(call, TOOLS_MAX);
  if (turns.length === 0) return null;
  return (
    <ul className="flex w-full flex-none gap-2 overflow-x-auto px-4 py-2">
      {turns.map(({ id, text, tool }) => {
        const [image] = tool?.images ?? [];
        const card = (
          <>
            <span className="grid size-11 flex-none place-items-center overflow-hidden rounded-md bg-inset">
              {image && <img src={image} alt="" className="size-full object-cover" />}
              {!image && (tool?.status === "called" ? <Spinner /> : <Wrench />)}
            </span>
            <span className="min-w-0">
              <span className="block font-medium">{tool?.name}</span>
              <span className="block truncate text-ink-secondary text-sm">{text}</span>
            </span>
          </>
        );
        const look = "flex w-60 items-center gap-2.5 rounded-lg bg-card p-2 text-start";
        return (
          <li key={id} className="flex-none">
            {image ? (
              <a href={image} target="_blank" rel="noreferrer" className={look}>
                {card}
              </a>
            ) : (
              <div className={look}>{card}</div>
            )}
          </li>
        );
      })}
    </ul>
  );
}
