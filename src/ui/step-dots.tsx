import { classNames } from "./class-names";

interface Step {
  readonly id: string;
  /** The step's accessible name; defaults to its id. */
  readonly label?: string;
}

export interface StepDotsProps {
  readonly items: readonly Step[];
  readonly index: number;
  /** Makes the dots a tab list. Without it they are decorative. */
  readonly onSelect?: (index: number) => void;
  /** The tab list's accessible name. */
  readonly label?: string;
}

const SLOT_WIDTH = 16;
const GAP = 6;
/** The gap between two tabs in pixels. It puts their centres 24 px apart, the minimum for small press areas. */
const TAB_GAP = 8;

/** One dot per step, with a pill that slides to the current one. */
export function StepDots({ items, index, onSelect, label }: StepDotsProps) {
  const gap = onSelect ? TAB_GAP : GAP;
  const dot = (position: number) => (
    <span
      className={classNames(
        "size-1.5 rounded-full transition-[background-color,opacity] duration-300",
        position === index && "opacity-0",
        position < index ? "bg-ink-secondary" : "bg-control",
      )}
    />
  );
  return (
    <div
      className="relative flex h-3.5"
      style={{ gap }}
      {...(onSelect ? { role: "tablist", "aria-label": label } : { "aria-hidden": true })}
    >
      {items.map((item, position) =>
        onSelect ? (
          <button
            key={item.id}
            type="button"
            role="tab"
            aria-selected={position === index}
            aria-label={item.label ?? item.id}
            // The press area is larger than the slot, up to half the gap and 5 px above and below.
            className="relative grid h-full w-4 place-items-center rounded-full before:absolute before:-inset-x-1 before:-inset-y-1.25"
            onClick={() => onSelect(position)}
          >
            {dot(position)}
          </button>
        ) : (
          <span key={item.id} className="grid w-4 place-items-center">
            {dot(position)}
          </span>
        ),
      )}
      <span
        aria-hidden="true"
        className="pointer-events-none absolute top-1 left-0 h-1.5 w-4 rounded-full bg-accent transition-transform duration-300"
        style={{ transform: `translateX(${index * (SLOT_WIDTH + gap)}px)` }}
      />
    </div>
  );
}
