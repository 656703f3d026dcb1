import { PhoneOff, Wrench, X } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { Button, IconButton, Spinner } from "@/ui";
import type { LiveCall, LiveCallView } from "../live-call";
import { HoldToTalkButton, MuteToggle } from "./call-controls";
import { CallFace, CallWords } from "./call-face";
import { CallSetup } from "./call-setup";
import { callStatusText, toolTurns } from "./call-words";

const CAPTION_MAX = 320;
const TOOLS_MAX = 3;
const IMAGES_MAX = 4;

export interface CallLayoutProps {
  readonly bot: Bot;
  readonly call: LiveCall;
  readonly view: LiveCallView;
}

/** The call screen outside the phone layout. */
export function DesktopCall({ bot, call, view }: CallLayoutProps) {
  const { phase } = view;
  const needsSetup = phase === "connect" || phase === "retry";
  const isWaiting = phase === "checking" || phase === "starting" || phase === "ending";
  return (
    <>
      <header className="flex w-full flex-none items-center gap-3 p-4">
        <h1 className="min-w-0 truncate font-semibold text-xl">{bot.name}</h1>
        {!needsSetup && (
          <p role="status" className="flex h-chip items-center gap-1.5 rounded-full bg-raised px-2.5 text-sm">
            {isWaiting && <Spinner className="size-3.5" />}
            {callStatusText(view)} · Sonvik
          </p>
        )}
        <IconButton
          icon={<X />}
          label={translate("faceToFace.end")}
          hint={translate("faceToFace.endHint")}
          size="large"
          className="ms-auto"
          onClick={call.end}
        />
      </header>
      <div className="flex min-h-0 w-full flex-1 flex-col items-center justify-center-safe gap-6 overflow-y-auto px-6 py-4">
        {needsSetup ? (
          <div className="w-full max-w-115 rounded-xl bg-card p-6 shadow-lg">
            <CallSetup bot={bot} call={call} view={view} />
          </div>
        ) : (
          <>
            <CallFace bot={bot} call={call} view={view} />
            <CallWords view={view} maxLength={CAPTION_MAX} />
            <CallTools view={view} />
          </>
        )}
      </div>
      {!needsSetup && (
        <footer className="flex flex-none items-center gap-4 p-6">
          {view.call.pushToTalk && <HoldToTalkButton call={call} view={view} />}
          <MuteToggle call={call} view={view} />
          <Button
            variant="danger"
            icon={<PhoneOff />}
            disabled={phase === "ending"}
            className="min-h-13! rounded-full! px-6!"
            onClick={call.end}
          >
            {translate("faceToFace.endCall")}
          </Button>
        </footer>
      )}
    </>
  );
}

/** The current and past activity of the call's tools, with their images. */
function CallTools({ view: { call } }: Pick<CallLayoutProps, "view">) {
  const turns = toolTurns(call, TOOLS_MAX);
  if (turns.length === 0) return null;
  const images = [...new Set(call.turns.flatMap(({ tool }) => tool?.images ?? []))].slice(-IMAGES_MAX);
  return (
    <div className="flex w-full max-w-140 flex-col items-center gap-3">
      {turns.map(({ id, text, tool }) => (
        <p key={id} className="flex h-chip max-w-full items-center gap-2 rounded-full bg-raised px-3 text-sm">
          {tool?.status === "called" ? <Spinner className="size-3.5" /> : <Wrench className="size-3.5" />}
          <span className="flex-none font-medium">{tool?.name}</span>
          <span className="truncate text-ink-secondary">{text}</span>
        </p>
      ))}
      {images.length > 0 && (
        <div className="flex flex-wrap justify-center gap-2">
          {images.map((url) => (
            <a key={url} href={url} target="_blank" rel="noreferrer" className="rounded-lg">
              <img
                src={url}
                alt={translate("liveCall.toolImage", { name: toolNameForImage(call.turns, url) })}
                className="h-28 max-w-48 rounded-lg object-cover"
              />
            </a>
          ))}
        </div>
      )}
    </div>
  );
}

function toolNameForImage(turns: LiveCallView["call"]["turns"], url: string): string {
  return turns.find(({ tool }) => tool?.images.includes(url))?.tool?.name ?? "";
}
