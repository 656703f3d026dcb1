import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useReducedMotion } from "@/lib/motion/reduced-motion";

const TICK_MS = 18;
const TICKS = 70;
const CARET_MARGIN = 24;

interface TypedTextProps {
  readonly text: string;
  readonly className?: string;
  /** If false, the whole text is shown at once. */
  readonly live?: boolean;
}

/** Types text out with a caret. Scrolls the enclosing positioned `overflow-auto` element to keep the caret in view. */
export function TypedText({ text, className, live = true }: TypedTextProps) {
  return <span className={className}>{live ? <Typing text={text} /> : text}</span>;
}

function Typing({ text }: { readonly text: string }) {
  const isStill = useReducedMotion();
  const [typed, setTyped] = useState({ text, length: 0 });
  if (typed.text !== text) setTyped({ text, length: text.startsWith(typed.text) ? typed.length : 0 });

  const isDone = isStill || typed.length >= text.length;
  useEffect(() => {
    if (isDone) return undefined;
    const typeMore = () =>
      setTyped(({ text, length }) => ({
        text,
        length: Math.min(text.length, length + Math.ceil(text.length / TICKS)),
      }));
    const timer = setInterval(typeMore, TICK_MS);
    return () => clearInterval(timer);
  }, [isDone]);

  const caret = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const scroller = caret.current?.closest(".overflow-auto");
    if (!caret.current || !scroller || typed.length === 0) return;
    scroller.scrollTop = Math.max(0, caret.current.offsetTop - scroller.clientHeight + CARET_MARGIN);
  }, [typed.length]);

  if (isStill) return text;
  return (
    <>
      {text.slice(0, typed.length)}
      <span
        ref={caret}
        data-caret
        className="portal-blink inline-block h-[1.05em] w-0.5 bg-current align-text-bottom"
      />
    </>
  );
}
