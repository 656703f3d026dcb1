import { useEffect, useRef, useState } from "react";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import { advanceReveal, cutAtWordEnd, firstWordLength } from "./typewriter";

const TYPEWRITER_STATE_MS = 32;
const TYPEWRITER_MEMORY = 200;

/** Ids of messages that have been animated. After a remount they do not replay from the start. */
const animatedMessages = new Set<string>();

export interface TypewriterReveal {
  readonly shown: string;
  /** True while the text is streaming or not yet fully shown. */
  readonly revealing: boolean;
}

/** Reveals a streaming reply word by word, smoothing out uneven chunks. A complete message is shown immediately. */
export function useTypewriterReveal(messageId: string, text: string, streaming: boolean): TypewriterReveal {
  const [shownLength, setShownLength] = useState(() =>
    streaming && !animatedMessages.has(messageId) ? firstWordLength(text) : text.length,
  );
  const position = useRef(shownLength);
  const frameAt = useRef(0);
  const publishedAt = useRef(0);
  const latest = useRef({ text, streaming });

  // Gives the animation loop below access to the latest text.
  useEffect(() => {
    latest.current = { text, streaming };
    if (streaming) markAnimated(messageId);
  });

  useEffect(() => {
    if (position.current > text.length) position.current = text.length;
    if (position.current >= text.length) {
      setShownLength((length) => (streaming ? Math.min(length, text.length) : text.length));
      return;
    }
    let frame = 0;
    // Keep the clock of a running reveal, but do not count idle time before a new one.
    frameAt.current = Math.max(frameAt.current, performance.now() - TYPEWRITER_STATE_MS);
    const reveal = (now: number) => {
      const { text: arrived, streaming: isGrowing } = latest.current;
      const elapsed = Math.max(0, now - frameAt.current);
      const moved = advanceReveal(position.current, arrived.length, elapsed, isGrowing);
      position.current = prefersReducedMotion() ? arrived.length : moved;
      frameAt.current = now;
      const isThere = position.current >= arrived.length;
      if (isThere || now - publishedAt.current >= TYPEWRITER_STATE_MS) {
        publishedAt.current = now;
        setShownLength(cutAtWordEnd(arrived, Math.floor(position.current), isGrowing));
      }
      if (!isThere) frame = requestAnimationFrame(reveal);
    };
    frame = requestAnimationFrame(reveal);
    return () => cancelAnimationFrame(frame);
  }, [text, streaming]);

  // Include the following space, which tells the streaming repair that "[1]" is not a link.
  const shown = text.slice(0, /\s/.test(text.charAt(shownLength)) ? shownLength + 1 : shownLength);
  return { shown, revealing: streaming || shown.length < text.length };
}

function markAnimated(messageId: string): void {
  animatedMessages.add(messageId);
  const [oldest] = animatedMessages;
  if (animatedMessages.size > TYPEWRITER_MEMORY && oldest !== undefined) animatedMessages.delete(oldest);
}
