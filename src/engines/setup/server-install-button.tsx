import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { Button, Disclosure, ErrorLine } from "@/ui";
import { instancePath } from "../instance-path";
import { useRefreshEngine } from "../use-refresh-engine";
import { InstallCommandCard } from "./install-command-card";

export interface ServerInstallButtonProps {
  readonly instance: EngineInstance;
  readonly mode: "install" | "update";
  /** A terminal command that does the same. */
  readonly command?: string | null;
}

/** Installs or updates an engine on the computer that runs the backend. */
export function ServerInstallButton({ instance, mode, command }: ServerInstallButtonProps) {
  const { instanceId, displayName: name } = instance;
  const { isRunning, error, run } = useAction({ key: `install engine ${instanceId}`, title: name });
  const [isDone, setDone] = useState(false);
  const refresh = useRefreshEngine(instanceId);
  const isUpdate = mode === "update";

  const install = () =>
    run(async () => {
      setDone(false);
      await fetchLocalApi(instancePath(instanceId, "install"), { method: "POST" });
      setDone(true);
      void refresh();
    });
  return (
    <div className="grid grid-cols-1 gap-2">
      <Button variant={isUpdate ? "raised" : "accent"} size="large" busy={isRunning} onClick={() => void install()}>
        {isRunning && translate("engineSetup.serverInstalling")}
        {!isRunning && translate(isUpdate ? "engineSetup.serverUpdate" : "engineSetup.serverInstall", { name })}
      </Button>
      {isDone && !isRunning && (
        <p role="status" className="text-ink-secondary text-sm">
          {translate("engineSetup.serverInstalled")}
        </p>
      )}
      <div className="whitespace-pre-line empty:hidden">
        <ErrorLine text={error} />
      </div>
      {command && (
        <Disclosure label={translate("engineSetup.preferTerminal")}>
          <InstallCommandCard
            compact
            command={command}
            actionLabel={translate(isUpdate ? "engineSetup.openUpdate" : "engineSetup.openInstall")}
          />
        </Disclosure>
      )}
    </div>
  );
}
