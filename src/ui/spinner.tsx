import { LoaderCircle } from "lucide-react";
import { classNames } from "./class-names";

/** Something is under way. Give it a label where no words beside it say what. */
export function Spinner({ label, className }: { readonly label?: string; readonly className?: string }) {
  return (
    <LoaderCircle
      role={label ? "status" : undefined}
      aria-label={label}
      className={classNames("animate-spin text-accent-text", className)}
    />
  );
}
