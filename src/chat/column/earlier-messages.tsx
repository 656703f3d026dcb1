import { useEffect, useEffectEvent, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { Button, Spinner } from "@/ui";

/** So near to the beginning, in pixels, earlier messages are shown: they are there before anyone reaches it. */
const LOAD_EARLIER_PX = 1500;

export interface EarlierMessagesProps {
  readonly state: "waiting" | "loading" | "failed";
  readonly onWanted: () => void;
}

/** The beginning of what is drawn. Whoever comes near it sees more; after a failure, whoever asks. */
export function EarlierMessages({ state, onWanted }: EarlierMessagesProps) {
  if (state === "waiting") return <Beginning onNear={onWanted} />;
  if (state === "failed") {
    return (
      <Button variant="plain" className="self-center" onClick={onWanted}>
        {translate("chat.loadEarlier")}
      </Button>
    );
  }
  return (
    <p role="status" className="flex items-center justify-center gap-2 text-ink-secondary text-sm">
      <Spinner />
      {translate("chat.loadingEarlier")}
    </p>
  );
}

function Beginning({ onNear }: { readonly onNear: () => void }) {
  const mark = useRef<HTMLDivElement>(null);
  const tell = useEffectEvent(onNear);
  useEffect(() => {
    const element = mark.current;
    if (!element) return undefined;
    // Several changes may come at once: the last of them holds.
    const seen = new IntersectionObserver((changes) => changes.at(-1)?.isIntersecting && tell(), {
      root: element.closest("[data-reading-column]"),
      rootMargin: `${LOAD_EARLIER_PX}px 0px 0px`,
    });
    seen.observe(element);
    return () => seen.disconnect();
  }, []);
  return <div ref={mark} className="-mb-3.5 h-0.5 flex-none" />;
}
