import { LoaderCircle } from "lucide-react";
import { classNames } from "./class-names";

/** An animated loading indicator. Pass `label` unless adjacent text says what is loading. */
export function Spinner({ label, className }: { readonly label?: string; readonly className?: string }) {
  return (
    <LoaderCircle
      role={label ? "status" : undefined}
      aria-label={label}
      className={classNames("animate-spin text-accent-text", className)}
    />
  );
}
