import { Fragment, type ReactNode } from "react";
import { isEngineReady } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/engine-instance";

export interface EngineLibraryProps {
  readonly instances: readonly EngineInstance[];
  readonly renderCard: (instance: EngineInstance) => ReactNode;
}

/** The engines as cards: first those that are ready, then those that need setup. */
export function EngineLibrary({ instances, renderCard }: EngineLibraryProps) {
  const ready = instances.filter(isEngineReady);
  const enginesToSetUp = instances.filter((instance) => !isEngineReady(instance));
  // All cards are siblings, so that a card keeps its state and focus when it moves to the other group.
  const renderKeyedCard = (instance: EngineInstance) => (
    <Fragment key={instance.instanceId}>{renderCard(instance)}</Fragment>
  );
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,17.5rem),1fr))] items-start gap-3">
      {instances.length === 0 && <p className="col-span-full text-ink-secondary">{translate("engines.none")}</p>}
      {[
        ready.length > 0 && (
          <GroupHeading key="ready:" title={translate("onboarding.engines.ready")} count={ready.length} />
        ),
        ...ready.map(renderKeyedCard),
        enginesToSetUp.length > 0 && (
          <GroupHeading
            key="needs-setup:"
            title={translate("onboarding.engines.needsSetup")}
            count={enginesToSetUp.length}
            isSecond={ready.length > 0}
          />
        ),
        ...enginesToSetUp.map(renderKeyedCard),
      ]}
    </div>
  );
}

interface GroupHeadingProps {
  readonly title: string;
  readonly count: number;
  readonly isSecond?: boolean;
}

function GroupHeading({ title, count, isSecond }: GroupHeadingProps) {
  return (
    <div className={`col-span-full flex items-baseline justify-between gap-3 ${isSecond ? "mt-4" : ""}`}>
      <h4 className="font-medium">{title}</h4>
      <span className="text-ink-secondary text-sm">
        {count === 1 ? translate("engines.library.countOne") : translate("engines.library.count", { count })}
      </span>
    </div>
  );
}
