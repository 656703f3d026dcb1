import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { useAppStore } from "@/store";
import { EngineCard } from "../library/engine-card";
import { EngineLibrary } from "../library/engine-library";
import { RefreshEnginesButton } from "../library/refresh-engines-button";
import { AddEngineAccountButton } from "./add-engine-account-button";
import { EngineInstanceCard } from "./engine-instance-card";

/** The engines of the server and their accounts. Only the gallery shows it: the platform manages its own engine. */
export function EnginesSettingsPage() {
  const instances = useAppStore((state) => state.instances.filter(isListed));
  return (
    <div className="grid grid-cols-1 gap-5">
      <header className="flex flex-wrap items-start justify-between gap-3">
        <div className="min-w-0 flex-1 basis-60">
          <h3 className="font-semibold text-xl">{translate("settings.engines.title")}</h3>
          <p className="text-ink-secondary">{translate("engines.library.intro")}</p>
        </div>
        <RefreshEnginesButton />
      </header>
      <EngineLibrary
        instances={instances}
        renderCard={(instance) => (
          <EngineCard instance={instance}>
            <EngineInstanceCard instance={instance} />
          </EngineCard>
        )}
      />
      <div className="border-t pt-5">
        <AddEngineAccountButton />
      </div>
    </div>
  );
}

function isListed({ readOnly, cli, cliDefault, snapshot }: EngineInstance): boolean {
  return readOnly === true || cli !== undefined || cliDefault !== undefined || snapshot.state === "unavailable";
}
