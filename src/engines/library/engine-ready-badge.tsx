import { translate } from "@/lib/language/translate";
import { StatusTag } from "@/ui";
import { classNames } from "@/ui/class-names";

export function EngineReadyBadge({ ready }: { readonly ready: boolean }) {
  return (
    <StatusTag tone={ready ? "success" : "warning"}>
      <span className="flex items-center gap-1.5">
        <span className={classNames("size-1.5 rounded-full", ready ? "bg-success" : "bg-warning")} />
        {translate(ready ? "onboarding.engines.ready" : "onboarding.engines.needsSetup")}
      </span>
    </StatusTag>
  );
}
