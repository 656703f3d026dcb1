import { useEffect, useRef, useState } from "react";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import { advanceReveal, cutAtWordEnd, firstWordLength } from "./typewriter";

const TYPEWRITER_STATE_MS = 32;
const TYPEWRITER_MEMORY = 200;

/** Messages that have been seen growing: drawn anew, they go on from what has arrived. */
const animatedMessages = new Set<string>();

export interface TypewriterReveal {
  readonly shown: string;
  /** More is coming, or is there and not shown yet. */
  readonly revealing: boolean;
}

/** Shows a reply word by word, however unevenly it arrives. A message that is already whole is shown at once. */
export function useTypewriterReveal(messageId: string, text: string, streaming: boolean): TypewriterReveal {
  const [shownLength, setShownLength] = useState(() =>
    streaming && !animatedMessages.has(messageId) ? firstWordLength(text) : text.length,
  );
  const position = useRef(shownLength);
  const frameAt = useRef(0);
  const publishedAt = useRef(0);
  const latest = useRef({ text, streaming });

  // The loop below reads what has arrived since it began.
  useEffect(() => {
    latest.current = { text, streaming };
    if (streaming) rememberMessage(messageId);
  });

  useEffect(() => {
    if (position.current > text.length) position.current = text.length;
    if (position.current >= text.length) {
      setShownLength((length) => (streaming ? Math.min(length, text.length) : text.length));
      return;
    }
    let frame = 0;
    // A reveal that goes on with the next words loses no time; a new one begins now.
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

  // With the blank behind it, which tells that "[1]" is no link.
  const shown = text.slice(0, /\s/.test(text.charAt(shownLength)) ? shownLength + 1 : shownLength);
  return { shown, revealing: streaming || shown.length < text.length };
}

function rememberMessage(messageId: string): void {
  animatedMessages.add(messageId);
  const [oldest] = animatedMessages;
  if (animatedMessages.size > TYPEWRITER_MEMORY && oldest !== undefined) animatedMessages.delete(oldest);
}
