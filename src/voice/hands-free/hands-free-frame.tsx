import { Mic, PhoneOff, Square, X } from "lucide-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { endVoiceCall } from "@/lib/calls/active-voice-call";
import { useObservable } from "@/lib/observable/observable";
import { onPageKey } from "@/lib/overlays/page-keys";
import { useStore } from "@/store";
import { Button, ErrorLine, IconButton, Spinner } from "@/ui";
import { readAloudPlayer, useReadAloudState } from "../read-aloud/read-aloud-player";
import { type CalledChat, createHandsFreeCall, type HandsFreeView } from "./hands-free-call";
import { usePushToTalk } from "./use-push-to-talk";

export interface HandsFreeFrameProps {
  /** The id of the bot or group. */
  readonly id: string;
  readonly name: string;
  readonly chat: CalledChat;
  readonly faces: (view: HandsFreeView) => ReactNode;
  readonly describe: (view: HandsFreeView, isHeld: boolean) => string;
  readonly hints: { readonly listening: string; readonly working?: string; readonly keys: string };
}

/** The overlay of a hands-free call, over the chat that it is held with. */
export function HandsFreeFrame({ id, name, chat, faces, describe, hints }: HandsFreeFrameProps) {
  const store = useStore();
  const [call] = useState(() => createHandsFreeCall(store, chat));
  const view = useObservable(call.view);
  const player = useReadAloudState();
  const { phase, interim, error } = view;
  const frame = useRef<HTMLElement>(null);
  useEffect(() => call.start(), [call]);
  const isHeld = usePushToTalk(phase === "listening", () =>
    call.fail("Push to talk couldn't start. Check Microphone and Speech Recognition access."),
  );
  useEffect(
    () =>
      onPageKey(({ key, target }) => {
        if (key === "Escape") return () => endVoiceCall(id);
        const pressesButton = target instanceof HTMLButtonElement && frame.current?.contains(target);
        return key === " " && !pressesButton && readAloudPlayer.isSpeaking() ? call.interrupt : undefined;
      }),
    [id, call],
  );

  const heard = interim || (isHeld ? "Release Control + Option to send…" : hints.listening);
  const words = phase === "listening" ? heard : (player.caption ?? (phase === "working" ? hints.working : ""));
  return (
    <section
      ref={frame}
      role="dialog"
      aria-label={`Call with ${name}`}
      className="absolute inset-0 z-30 flex flex-col items-center justify-center-safe gap-6 overflow-y-auto bg-app/90 p-6 text-center backdrop-blur-md"
    >
      <IconButton
        icon={<X />}
        label="Hang up"
        size="large"
        className="absolute! end-4 top-4"
        onClick={() => endVoiceCall(id)}
      />
      {faces(view)}
      <div className="flex max-w-120 flex-col items-center gap-2">
        <h2 className="font-semibold text-2xl">{name}</h2>
        <p role="status" className="flex items-center gap-2 text-ink-secondary">
          {(phase === "working" || phase === "sending") && <Spinner />}
          {describe(view, isHeld)}
        </p>
        <p aria-live="polite" className="min-h-12 text-pretty text-lg">
          {words}
        </p>
        <ErrorLine text={error} />
        <ErrorLine text={player.error ?? ""} />
      </div>
      <div className="flex flex-wrap justify-center gap-2">
        {error && (
          <Button size="large" icon={<Mic />} onClick={call.listen}>
            Try microphone again
          </Button>
        )}
        {player.status !== "idle" && (
          <Button size="large" icon={<Square />} onClick={call.interrupt}>
            Interrupt
          </Button>
        )}
        <Button size="large" variant="danger" icon={<PhoneOff />} onClick={() => endVoiceCall(id)}>
          Hang up
        </Button>
      </div>
      <p className="text-ink-secondary text-sm">{hints.keys}</p>
    </section>
  );
}
