import { useEffect, useEffectEvent, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { Button, Spinner } from "@/ui";

/** Earlier messages load within this distance of the top, so that they are ready before the user gets there. */
const LOAD_EARLIER_PX = 1500;

export interface EarlierMessagesProps {
  readonly state: "waiting" | "loading" | "failed";
  readonly onLoad: () => void;
}

/** The top of the rendered messages. It loads earlier ones on approach; after a failure it shows a button instead. */
export function EarlierMessages({ state, onLoad }: EarlierMessagesProps) {
  if (state === "waiting") return <TopSentinel onNear={onLoad} />;
  if (state === "failed") {
    return (
      <Button variant="plain" className="self-center" onClick={onLoad}>
        {translate("chat.loadEarlier")}
      </Button>
    );
  }
  return (
    <p role="status" className="flex h-5 flex-none items-center justify-center gap-2 text-ink-secondary text-sm">
      <Spinner />
      {translate("chat.loadingEarlier")}
    </p>
  );
}

function TopSentinel({ onNear }: { readonly onNear: () => void }) {
  const mark = useRef<HTMLDivElement>(null);
  const notify = useEffectEvent(onNear);
  useEffect(() => {
    const element = mark.current;
    if (!element) return undefined;
    // One call can report several changes. The last one has the current state.
    const observer = new IntersectionObserver((changes) => changes.at(-1)?.isIntersecting && notify(), {
      root: element.closest("[data-reading-column]"),
      rootMargin: `${LOAD_EARLIER_PX}px 0px 0px`,
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  // As tall as the loading message, which would otherwise move the messages at the top when it disappears.
  return <div ref={mark} className="h-5 flex-none" />;
}
