import { reasonOf } from "@shared/errors/reason";
import { RefreshCw } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { type AppLogLine, parseAppLogs } from "@/lib/deployments/app-logs";
import type { DeployedApp } from "@/lib/deployments/deployed-app";
import { currentLanguage } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Banner, IconButton, SideSheet, Spinner } from "@/ui";
import { appPath } from "./use-deployments";

interface LogsResponse {
  readonly lines?: readonly AppLogLine[];
  readonly logs?: unknown;
}

/** The log of an app's latest deployment. It is read when the sheet opens and on request. */
export function LogsSheet({ app, onClose }: { readonly app: DeployedApp; readonly onClose: () => void }) {
  const [isLoading, setLoading] = useState(true);
  const [lines, setLines] = useState<readonly AppLogLine[]>([]);
  const [error, setError] = useState<string>();
  const name = app.name || app.slug;

  const readFirst = useEffectEvent(() => void read());
  useEffect(() => readFirst(), []);

  async function read() {
    setLoading(true);
    setError(undefined);
    try {
      const response = await fetchLocalApi<LogsResponse>(`${appPath(app)}/logs`);
      setLines(response.lines ?? parseAppLogs(response.logs));
    } catch (failure) {
      setError(reasonOf(failure));
    }
    setLoading(false);
  }

  return (
    <SideSheet
      label={`Logs for ${name}`}
      title={name}
      description="Latest deployment’s build and runtime events"
      width="wide"
      closeLabel="Close logs"
      onClose={onClose}
      actions={
        <IconButton
          icon={<RefreshCw />}
          label="Reload logs"
          hint="Reload"
          busy={isLoading}
          onClick={() => void read()}
        />
      }
    >
      {error && <Banner>{error}</Banner>}
      {!error && lines.length === 0 && (
        <p role="status" className="flex items-center gap-2 text-ink-secondary">
          {isLoading && <Spinner />}
          {isLoading ? "Loading logs…" : "No log output for this deployment."}
        </p>
      )}
      {!error && lines.length > 0 && <LogLines lines={lines} />}
    </SideSheet>
  );
}

function LogLines({ lines }: { readonly lines: readonly AppLogLine[] }) {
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
