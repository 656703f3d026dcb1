import type { Box } from "../../model/geometry";

const MAX_INSET_PX = 24;

/** A pointer at the place that the agent is changing. It moves smoothly between places. */
export function AgentCursor({ box: { x, y, width, height } }: { readonly box: Box }) {
  const glide = "absolute top-0 left-0 transition-[translate,width,height] duration-300 ease-out";
  const tip = `${x + Math.min(width, MAX_INSET_PX) / 2}px ${y + Math.min(height, MAX_INSET_PX) / 2}px`;
  return (
    <>
      <div
        data-overlay="agent"
        className={`${glide} ring-[1.5px] ring-accent/60`}
        style={{ translate: `${x}px ${y}px`, width, height }}
      />
      <div className={`${glide} text-accent`} style={{ translate: tip }}>
        <svg viewBox="0 0 16 16" className="size-4.5 drop-shadow-sm" aria-hidden="true">
          <path
            d="M1 1l5 13 2.4-5.6L14 6z"
            fill="currentColor"
            stroke="var(--color-accent-ink)"
            strokeLinejoin="round"
            strokeWidth="1"
          />
        </svg>
        <span className="absolute top-4 left-3.5 rounded-sm bg-accent px-1.5 py-px font-medium text-accent-ink text-xs">
          Orvane
        </span>
      </div>
    </>
  );
}
