import { Check, Download as DownloadArrow, RotateCcw } from "lucide-react";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { Download } from "./use-message-file-download";

export function DownloadIcon({ state, className }: { readonly state: Download["state"]; readonly className?: string }) {
  switch (state) {
    case "idle":
      return <DownloadArrow className={classNames("text-ink-tertiary", className)} />;
    case "saving":
      return <Spinner className={className} />;
    case "saved":
      return <Check className={classNames("text-success", className)} />;
    case "failed":
      return <RotateCcw className={classNames("text-danger", className)} />;
  }
}
