import { classNames } from "@/ui/class-names";
import type { Place } from "../sections/list-order";

/** Marks whether the dragged item would be dropped before or after this one. */
export function DropLine({ place }: { readonly place: Place | undefined }) {
  if (!place) return null;
  return (
    <i
      aria-hidden="true"
      className={classNames(
        "pointer-events-none absolute inset-x-0 z-1 h-0.5 rounded-full bg-accent",
        place === "before" ? "-top-px" : "-bottom-px",
      )}
    />
  );
}
