import { ArrowRight, Check, ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import { isCustomAccess, isEngineReady } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { EngineInstanceIcon, StatusTag } from "@/ui";
import { ENGINE_MAKERS, engineVersionNumber } from "./engine-labels";

export interface EngineCardProps {
  readonly instance: EngineInstance;
  /** Shown while the card is open. */
  readonly children: ReactNode;
}

/** One engine of the library. It opens in place, over the whole width of the grid. */
export function EngineCard({ instance, children }: EngineCardProps) {
  const { displayName, snapshot } = instance;
  const isReady = isEngineReady(instance);
  const version = engineVersionNumber(snapshot);
  const subtitle = subtitleOf(instance);
  return (
    <details
      data-engine-card={instance.instanceId}
      className="group/card min-w-0 rounded-lg border transition-colors open:col-span-full"
    >
      <summary className="grid list-none grid-cols-1 gap-3 rounded-lg p-3 -outline-offset-2 transition-colors hover:bg-raised group-open/card:rounded-b-none group-open/card:hover:bg-transparent">
        <span className="flex items-center gap-3">
          <span className="grid size-12 flex-none place-items-center rounded-md bg-raised">
            <EngineInstanceIcon instance={instance} size={28} />
          </span>
          <span className="min-w-0 flex-1">
            <span title={displayName} className="block truncate font-medium">
              {displayName}
            </span>
            <span title={subtitle} className="block truncate text-ink-secondary text-sm">
              {subtitle}
            </span>
          </span>
          <ChevronDown className="text-ink-tertiary transition-transform group-open/card:rotate-180" />
        </span>
        <span className="flex items-center justify-between gap-2 text-sm">
          <StatusTag tone={isReady ? "success" : "warning"}>
            <span className="flex items-center gap-1">
              {isReady ? (
                <Check className="size-3 text-success" />
              ) : (
                <span className="size-1.5 rounded-full bg-warning" />
              )}
              {translate(isReady ? "onboarding.engines.ready" : "onboarding.engines.needsSetup")}
            </span>
          </StatusTag>
          {isReady ? (
            <span className="fact truncate text-ink-secondary">
              {version ? `v${version}` : translate("engines.library.manage")}
            </span>
          ) : (
            <span className="flex items-center gap-1 font-medium text-accent-text">
              {translate("engines.library.setup")}
              <ArrowRight className="size-3.5" />
            </span>
          )}
        </span>
      </summary>
      <div className="grid grid-cols-1 gap-4 border-t p-4">{children}</div>
    </details>
  );
}

function subtitleOf(instance: EngineInstance): string {
  const { driverKind, snapshot } = instance;
  if (snapshot.authenticated && snapshot.account?.email) return snapshot.account.email;
  if (isCustomAccess(instance)) return translate("engines.library.custom");
  return ENGINE_MAKERS.get(driverKind) ?? driverKind;
}
