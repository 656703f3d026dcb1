import { RefreshCw } from "lucide-react";
import { type AppLogLine, parseAppLogs } from "@/lib/deployments/app-logs";
import type { DeployedApp } from "@/lib/deployments/deployed-app";
import { currentLanguage, translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { IconButton, LoadedView, SideSheet } from "@/ui";
import { appPath } from "./use-deployments";

interface LogsResponse {
  readonly lines?: readonly AppLogLine[];
  readonly logs?: unknown;
}

/** The log of an app's latest deployment. It is read when the sheet opens and on request. */
export function LogsSheet({ app, onClose }: { readonly app: DeployedApp; readonly onClose: () => void }) {
  const logs = useApiResource<LogsResponse>(`${appPath(app)}/logs`);
  const reload = useAction();
  const name = app.name || app.slug;
  return (
    <SideSheet
      label={translate("deployments.logsTitle", { name })}
      title={name}
      description={translate("deployments.logsDescription")}
      width="wide"
      closeLabel={translate("deployments.logsClose")}
      onClose={onClose}
      actions={
        <IconButton
          icon={<RefreshCw />}
          label={translate("deployments.logsReload")}
          hint={translate("deployments.reload")}
          busy={reload.isRunning || logs.loaded.status === "loading"}
          onClick={() => void reload.run(logs.reload)}
        />
      }
    >
      <LoadedView of={logs} loading={translate("deployments.logsLoading")}>
        {({ lines, logs: unread }) => <LogLines lines={lines ?? parseAppLogs(unread)} />}
      </LoadedView>
    </SideSheet>
  );
}

function LogLines({ lines }: { readonly lines: readonly AppLogLine[] }) {
  if (lines.length === 0) return <p className="text-ink-secondary">{translate("deployments.logsEmpty")}</p>;
  return (
    <pre className="wrap-anywhere whitespace-pre-wrap font-mono text-sm leading-5">
      {lines.map(({ at, kind, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines have no identity, and a reload replaces them all
        <div key={index} className={kind === "stderr" ? "text-danger" : undefined}>
          {at !== null && (
            <span className="select-none text-ink-secondary">
              {new Date(at).toLocaleTimeString(currentLanguage())}{" "}
            </span>
          )}
          {text}
        </div>
      ))}
    </pre>
  );
}
