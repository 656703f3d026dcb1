import { type ReactNode, Suspense, useId } from "react";
import { EngineSetupPanel } from "@/engines";
import { currentBrand } from "@/lib/brand/brand";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { engineSetupCommand, isCustomAccess } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { useAppStore, useStore } from "@/store";
import { Button, EngineInstanceIcon, ErrorLine, Skeleton } from "@/ui";

/** Replaces the chat while no engine is available, and offers to set one up. */
export function NoEnginesScreen() {
  const engines = useAppStore(({ instances }) => instances.filter(({ install }) => install));
  // Engines that have a setup command come first.
  const ordered = engines.toSorted((one, other) => Number(hasCommand(other)) - Number(hasCommand(one)));
  if (isRemoteClient()) {
    return (
      <NoEnginesPage
        title="The host needs an agent engine"
        intro="Configure Claude, ACP, or another supported engine in Orvane Zoravar on the host computer, then return here."
      />
    );
  }
  return (
    <NoEnginesPage
      title={translate("noEngines.title")}
      intro={translate("noEngines.intro", { app: currentBrand().name })}
    >
      <EngineList
        title={translate("engines.cloud")}
        engines={ordered.filter((engine) => !isCustomAccess(engine))}
        intent="cloud"
      />
      <EngineList title={translate("engines.local")} engines={ordered.filter(isCustomAccess)} intent="inject" />
    </NoEnginesPage>
  );
}

interface NoEnginesPageProps {
  readonly title: string;
  readonly intro: string;
  readonly children?: ReactNode;
}

function NoEnginesPage({ title, intro, children }: NoEnginesPageProps) {
  const { checkInstances } = useStore();
  const { isRunning, error, run } = useAction();
  return (
    <main className="flex min-w-0 flex-1 flex-col items-center overflow-y-auto p-6">
      <div className="my-auto flex w-full max-w-140 flex-col gap-5">
        <h1 className="font-semibold text-2xl">{title}</h1>
        <p className="text-ink-secondary">{intro}</p>
        {children}
        <Button size="large" busy={isRunning} className="self-start" onClick={() => void run(checkInstances)}>
          {translate(isRunning ? "common.checking" : "common.checkAgain")}
        </Button>
        <ErrorLine text={error} />
      </div>
    </main>
  );
}

interface EngineListProps {
  readonly title: string;
  readonly engines: readonly EngineInstance[];
  readonly intent: "cloud" | "inject";
}

function EngineList({ title, engines, intent }: EngineListProps) {
  const titleId = useId();
  if (engines.length === 0) return null;
  return (
    <section aria-labelledby={titleId}>
      <h2 id={titleId} className="text-ink-secondary text-xs">
        {title}
      </h2>
      <ul className="mt-2 flex flex-col gap-3">
        {engines.map((engine) => (
          <li key={engine.instanceId} className="flex flex-col gap-3 rounded-lg border p-4">
            <h3 className="flex items-center gap-2 font-medium">
              <EngineInstanceIcon instance={engine} size={20} />
              <span className="wrap-anywhere min-w-0">{engine.displayName}</span>
            </h3>
            <Suspense fallback={<Skeleton className="h-24 rounded-lg" />}>
              <EngineSetupPanel unframed instance={engine} intent={intent} />
            </Suspense>
          </li>
        ))}
      </ul>
    </section>
  );
}

function hasCommand({ install }: EngineInstance): boolean {
  return engineSetupCommand(install) !== null;
}
