import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { useStore } from "@/store";
import { Button, ErrorLine } from "@/ui";
import { instancePath } from "../instance-path";
import { CliPathDialog } from "./cli-path-dialog";

/** Shows which program an engine runs, and lets the user change, reset or update it. */
export function CliSettings({ instance }: { readonly instance: EngineInstance }) {
  const { instanceId, driverKind, cli, cliDefault, snapshot } = instance;
  const { running, error, run } = useNamedAction<"reset" | "update">({ title: instance.displayName });
  const [updatedVersion, setUpdatedVersion] = useState<string>();
  const { refreshInstances } = useStore();
  const [isEditing, setEditing] = useState(false);
  // The path that the editor was opened with. The editor closes when the saved path changes.
  const [editedCli, setEditedCli] = useState(cli);
  if (editedCli !== cli) {
    setEditedCli(cli);
    if (editedCli) setEditing(false);
  }

  const resetPath = () =>
    run("reset", async () => {
      await fetchLocalApi(instancePath(instanceId), { method: "PATCH", json: { cli: "" } });
      await refreshInstances();
    });
  const updateCli = () =>
    run("update", async () => {
      setUpdatedVersion(undefined);
      const path = instancePath(instanceId, "claude-update");
      const { version } = await fetchLocalApi<{ version?: string }>(path, { method: "POST", json: {} });
      setUpdatedVersion(version);
      await refreshInstances();
    });
  return (
    <>
      <p className="text-ink-secondary text-sm">{translate("engines.footer")}</p>
      {cli && (
        <code title={cli} className="fact wrap-anywhere">
          {cli}
        </code>
      )}
      <div className="flex flex-wrap items-center gap-2">
        {!cli && cliDefault && <code className="fact">{cliDefault}</code>}
        {snapshot.version && (
          <span title={snapshot.version} className="min-w-0 truncate text-ink-secondary text-sm">
            {snapshot.version}
          </span>
        )}
        <span className="ml-auto flex flex-wrap justify-end gap-2">
          {driverKind === "claudeAgent" && (
            <Button busy={running === "update"} disabled={running === "reset"} onClick={() => void updateCli()}>
              {translate(running === "update" ? "engines.updating" : "engines.updateClaude")}
            </Button>
          )}
          {cli && (
            <Button busy={running === "reset"} disabled={running === "update"} onClick={() => void resetPath()}>
              {translate(running === "reset" ? "engines.resetting" : "engines.reset")}
            </Button>
          )}
          <Button
            aria-expanded={isEditing}
            className="aria-expanded:bg-raised-hover"
            disabled={running === "update"}
            onClick={() => setEditing(!isEditing)}
          >
            {translate("engines.setCli")}
          </Button>
        </span>
      </div>
      {updatedVersion && (
        <p role="status" className="text-sm text-success">
          {translate("engines.claudeUpdated", { version: updatedVersion })}
        </p>
      )}
      <ErrorLine text={error} />
      {isEditing && (
        <CliPathDialog
          instance={instance}
          defaultCli={cliDefault ?? ""}
          onClose={() => setEditing(false)}
          onSaved={refreshInstances}
        />
      )}
    </>
  );
}
