import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { placeBeside } from "@/lib/overlays/placement";
import { PRESENCE_DOT_CLASSES, type Presence, presenceLabel } from "@/lib/threads/presence";
import { classNames } from "@/ui/class-names";
import { LayerPortal } from "@/ui/layer";

export interface BotPreviewTooltipProps {
  readonly anchor: RefObject<HTMLElement | null>;
  readonly name: string;
  readonly presence: Presence;
  readonly line: string;
  /** Closes the tooltip. Called on any scroll, because the tooltip would no longer line up with the avatar. */
  readonly onClose: () => void;
}

/** The tooltip beside a bot's avatar in the icons density: name, presence and status line. */
export function BotPreviewTooltip({ anchor, name, presence, line, onClose }: BotPreviewTooltipProps) {
  const panel = useRef<HTMLDivElement>(null);
  const close = useEffectEvent(onClose);
  useLayoutEffect(() => {
    const box = anchor.current?.getBoundingClientRect();
    if (!box || !panel.current) return;
    const { offsetWidth: width, offsetHeight: height } = panel.current;
    const window = { width: innerWidth, height: innerHeight };
    const { left, top } = placeBeside(box, { width, height }, window, { side: "right", align: "center", gap: 10 });
    panel.current.style.left = `${left}px`;
    panel.current.style.top = `${top}px`;
  });
  useEffect(() => {
    const closeNow = () => close();
    window.addEventListener("scroll", closeNow, true);
    return () => window.removeEventListener("scroll", closeNow, true);
  }, []);
  return (
    <LayerPortal>
      <div
        ref={panel}
        role="tooltip"
        className="pointer-events-none fixed top-0 left-0 z-60 w-60 rounded-lg bg-card px-3 py-2 shadow-md transition-opacity starting:opacity-0"
      >
        <p className="truncate font-medium">{name}</p>
        <p className="flex items-center gap-1.5 text-ink-secondary text-sm">
          <i className={classNames("size-1.5 flex-none rounded-full", PRESENCE_DOT_CLASSES[presence])} />
          {presenceLabel(presence)}
        </p>
        {line && line !== presenceLabel(presence) && <p className="mt-1 line-clamp-2 text-sm">{line}</p>}
      </div>
    </LayerPortal>
  );
}
