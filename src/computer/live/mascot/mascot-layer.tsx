import { useEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { sendToBot, useDispatch } from "@/store";
import { MENU_BAR_HEIGHT } from "../desktop/geometry";
import type { Desktop } from "../desktop/use-desktop";
import { Ripple } from "../parts/artwork";
import { mascotChatter } from "./chatter";
import { ReplyCard, ThoughtCard } from "./mascot-cards";
import { MascotCursor } from "./mascot-cursor";
import { PortalComposer } from "./portal-composer";
import { useMascotPosition } from "./use-mascot-position";
import type { Speech } from "./use-speech";

const REPLY_MS = 8000;

interface MascotLayerProps {
  readonly desktop: Desktop;
  readonly speech: Speech;
  readonly fullscreen: boolean;
  readonly owner?: string;
}

/** The mascot with the bubble beside it: a reply, a thought or the composer. */
export function MascotLayer({ desktop, speech, fullscreen, owner }: MascotLayerProps) {
  const { thread, scene, screen } = desktop;
  const { botId, threadId, bot, busy, isWaiting } = thread;
  const { current, live } = scene;
  const dispatch = useDispatch();
  const [poke, setPoke] = useState(0);
  const [isComposing, setComposing] = useState(false);
  if (isComposing && !fullscreen) setComposing(false);
  const cursor = useRef<HTMLDivElement>(null);

  function celebrateWithText(text: string) {
    setPoke((count) => count + 1);
    speech.say(text);
  }
  function handleClick() {
    if (!fullscreen) return celebrateWithText(mascotChatter(bot.name, live, scene.activity, owner));
    speech.say(undefined);
    setComposing(!isComposing);
  }
  function closeComposer() {
    setComposing(false);
    cursor.current?.querySelector("button")?.focus();
  }
  function sendMessage(text: string) {
    sendToBot(dispatch, botId, { threadId, text, requestText: text });
    closeComposer();
    celebrateWithText(busy ? "Got it — right after this!" : "On it!");
  }

  const { position, grabMascot, ...motion } = useMascotPosition(desktop, {
    onClick: handleClick,
    onDrop: () => speech.say("Wheee!"),
  });
  const { x, y } = position;
  const isOnRight = x > 55;
  const beside = {
    top: `max(${MENU_BAR_HEIGHT}px, ${Math.min(y, 72)}% + 6px)`,
    ...(isOnRight ? { right: `calc(${100 - x}% + 10px)` } : { left: `calc(${x}% + 128px)` }),
  };
  const thought = scene.currentApp ? undefined : current?.tool;
  const reply = scene.following ? thread.reply : undefined;
  const isReplyFresh = useIsFresh(reply, REPLY_MS);

  return (
    <>
      {!speech.text && !isComposing && (
        <div className="pointer-events-none absolute z-40" style={beside}>
          {fullscreen && isWaiting && (
            <ReplyCard botName={bot.name} reply={translate("rooms.waitingForYou", { name: bot.name })} />
          )}
          {reply && isReplyFresh && <ReplyCard botName={bot.name} reply={reply} />}
          {!reply && thought && <ThoughtCard tool={thought} />}
        </div>
      )}
      <div
        ref={cursor}
        data-held={motion.dragging || undefined}
        className="portal-mascot pointer-events-none absolute top-0 left-0 z-50 text-(--portal-mascot)"
        style={{ translate: `${(x / 100) * screen.width}px ${(y / 100) * screen.height}px` }}
      >
        {current && <Ripple key={current.id} once />}
        <MascotCursor
          {...{ thread, live, poke, isOnRight, ...motion }}
          upTo={scene.upTo}
          thinking={live && !!thought}
          bubble={speech.text}
          onGrab={grabMascot}
          onPress={handleClick}
        />
      </div>
      {isComposing && (
        <div className="absolute z-60" style={beside}>
          <PortalComposer
            botId={botId}
            threadId={threadId}
            botName={bot.name}
            busy={busy}
            needsApproval={thread.needsApproval}
            left={isOnRight}
            onSend={sendMessage}
            onClose={closeComposer}
          />
        </div>
      )}
    </>
  );
}

/** Whether `text` changed less than `durationMs` ago. */
function useIsFresh(text: string | undefined, durationMs: number): boolean {
  const [isFresh, setFresh] = useState(false);
  useEffect(() => {
    if (!text) return undefined;
    setFresh(true);
    const timer = setTimeout(() => setFresh(false), durationMs);
    return () => clearTimeout(timer);
  }, [text, durationMs]);
  return isFresh;
}
