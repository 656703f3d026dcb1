import { useId, useState } from "react";
import { currentBrand } from "@/lib/brand/brand";
import { engineSetupCommand } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/instance";
import { useAppStore, useStore } from "@/store";
import { Button, CopyCommandRow } from "@/ui";

/** Replaces the chat while no engine is available, and explains how to set one up. */
export function NoEnginesScreen() {
  const engines = useAppStore(({ instances }) => instances.filter(({ install }) => install));
  const { refreshInstances } = useStore();
  const [isChecking, setChecking] = useState(false);
  const check = () => {
    setChecking(true);
    void refreshInstances().finally(() => setChecking(false));
  };
  // Engines that have a setup command come first.
  const ordered = engines.toSorted((one, other) => Number(hasCommand(other)) - Number(hasCommand(one)));
  return (
    <main className="flex min-w-0 flex-1 flex-col items-center overflow-y-auto p-6">
      <div className="my-auto flex w-full max-w-140 flex-col gap-5">
        <h1 className="font-semibold text-2xl">{translate("noEngines.title")}</h1>
        <p className="text-ink-secondary">{translate("noEngines.intro", { app: currentBrand().name })}</p>
        <EngineList title={translate("engines.cloud")} engines={ordered.filter(({ access }) => access !== "custom")} />
        <EngineList title={translate("engines.local")} engines={ordered.filter(({ access }) => access === "custom")} />
        <Button size="large" busy={isChecking} className="self-start" onClick={check}>
          {translate(isChecking ? "common.checking" : "common.checkAgain")}
        </Button>
      </div>
    </main>
  );
}

function EngineList({ title, engines }: { readonly title: string; readonly engines: readonly EngineInstance[] }) {
  const titleId = useId();
  if (engines.length === 0) return null;
  return (
    <section aria-labelledby={titleId}>
      <h2 id={titleId} className="text-ink-secondary text-xs">
        {title}
      </h2>
      <ul className="mt-2 flex flex-col gap-3">
        {engines.map(({ instanceId, displayName, install }) => {
          const command = engineSetupCommand(install);
          return (
            <li key={instanceId} className="flex flex-col gap-2">
              <h3 className="font-medium">{displayName}</h3>
              {command && <CopyCommandRow command={command} />}
            </li>
          );
        })}
      </ul>
    </section>
  );
}

function hasCommand({ install }: EngineInstance): boolean {
  return engineSetupCommand(install) !== null;
}
