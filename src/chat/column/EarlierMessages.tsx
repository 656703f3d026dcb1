import { useEffect, useEffectEvent, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { Button, Spinner } from "@/ui";

/** So near to the beginning, in pixels, earlier messages are shown. */
const LOAD_EARLIER_PX = 250;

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
    const seen = new IntersectionObserver(([entry]) => entry?.isIntersecting && tell(), {
      root: element.closest("[data-reading-column]"),
      rootMargin: `${LOAD_EARLIER_PX}px 0px 0px`,
    });
    seen.observe(element);
    return () => seen.disconnect();
  }, []);
  return <div ref={mark} className="-mb-3.5 h-0.5 flex-none" />;
}
