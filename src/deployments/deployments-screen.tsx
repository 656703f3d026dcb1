import { RefreshCw, Rocket } from "lucide-react";
import { useState } from "react";
import { type DeployedApp, deployedAppKey } from "@/lib/deployments/deployed-app";
import { translate } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import { Banner, Button, EmptyPage, IconButton, LoadingLine, PageHeader, SelectField } from "@/ui";
import { AppConfigEditor } from "./app-config-editor";
import { marksOf } from "./deployment-list";
import { DeploymentRow } from "./deployment-row";
import { LogsSheet } from "./logs-sheet";
import { type Deployments, useDeployments } from "./use-deployments";

const ALL_BOTS = "all";

/** Lists the sites and apps that all bots have published, with their live links. */
export function DeploymentsScreen({ onBack }: { readonly onBack: () => void }) {
  const deployments = useDeployments();
  const bots = useAppStore((state) => state.bots);
  const [chosenBotId, setChosenBotId] = useState(ALL_BOTS);
  const [editingRow, setEditingRow] = useState<DeployedApp>();
  const [logsKey, setLogsKey] = useState<string>();

  const { rows, isReady, loadError, botErrors, isRefreshing } = deployments;
  const nameOf = ({ botId, botName }: Pick<DeployedApp, "botId" | "botName">) =>
    bots.find(({ id }) => id === botId)?.name ?? botName;
  const botChoices = [...new Map(rows.map((row) => [row.botId, nameOf(row)]))].sort(([, one], [, other]) =>
    one.localeCompare(other),
  );
  // The chosen bot's last app may have been deleted.
  const botFilter = botChoices.some(([id]) => id === chosenBotId) ? chosenBotId : ALL_BOTS;
  const visibleRows = rows.filter(({ botId }) => botFilter === ALL_BOTS || botId === botFilter);
  const logsRow = rows.find((row) => deployedAppKey(row) === logsKey);

  return (
    <main className="flex min-h-0 min-w-0 flex-1 flex-col bg-app">
      <PageHeader
        title={translate("sidebar.nav.deployments")}
        detail={isReady && rows.length > 0 && <p className="text-ink-secondary">{countText(rows)}</p>}
        backLabel={translate("phone.back")}
        onBack={onBack}
      >
        <div className="flex flex-wrap items-center gap-2 pl-10 phone:pl-2">
          <p className="min-w-60 flex-1 text-ink-secondary">
            Sites and apps your bots have published, with their live links.
          </p>
          <div className="ml-auto flex items-center gap-2">
            {botChoices.length > 1 && (
              <SelectField
                label="Filter deployments by bot"
                value={botFilter}
                onChange={({ target }) => setChosenBotId(target.value)}
              >
                <option value={ALL_BOTS}>{translate("usage.allBots")}</option>
                {botChoices.map(([id, name]) => (
                  <option key={id} value={id}>
                    {name}
                  </option>
                ))}
              </SelectField>
            )}
            <IconButton
              size="large"
              icon={<RefreshCw />}
              label="Refresh deployments"
              hint="Refresh"
              busy={isRefreshing}
              disabled={!isReady && !loadError}
              onClick={deployments.refresh}
            />
          </div>
        </div>
      </PageHeader>
      <div className="min-h-0 flex-1 overflow-y-auto p-5 phone:p-3">
        <div className="mx-auto flex max-w-270 flex-col gap-3">
          {isReady && loadError && (
            <Banner closeLabel="Dismiss" onClose={deployments.dismissLoadError}>
              Could not refresh: {loadError}
            </Banner>
          )}
          {isReady && botErrors.length > 0 && (
            <Banner action={<Button onClick={deployments.refresh}>Try again</Button>}>
              {botErrors.map((failed) => (
                <p key={failed.botId}>
                  Couldn’t load apps for {nameOf(failed)}: {failed.error}
                </p>
              ))}
            </Banner>
          )}
          {isReady && rows.length > 0 ? (
            <ul aria-label="Deployments" className="rounded-xl border bg-panel">
              {visibleRows.map((row) => (
                <DeploymentRow
                  key={deployedAppKey(row)}
                  app={row}
                  marks={marksOf(deployments, row)}
                  bot={bots.find(({ id }) => id === row.botId)}
                  onEdit={() => setEditingRow(row)}
                  onShowLogs={() => setLogsKey(deployedAppKey(row))}
                />
              ))}
            </ul>
          ) : (
            <Placeholder deployments={deployments} />
          )}
        </div>
      </div>
      {logsRow && <LogsSheet key={logsKey} app={logsRow} onClose={() => setLogsKey(undefined)} />}
      {editingRow && <AppConfigEditor app={editingRow} onClose={() => setEditingRow(undefined)} />}
    </main>
  );
}

function countText(rows: readonly DeployedApp[]): string {
  const live = rows.filter(({ status }) => status === "active").length;
  return `${rows.length} ${rows.length === 1 ? "app" : "apps"} · ${live} live`;
}

/** The text that is shown in place of the list. */
function Placeholder({
  deployments: { isReady, loadError, botErrors, refresh },
}: {
  readonly deployments: Deployments;
}) {
  if (!isReady && !loadError) {
    return <LoadingLine isCentered>Loading deployments…</LoadingLine>;
  }
  if (!isReady) {
    return (
      <EmptyPage icon={<Rocket />} title="Couldn’t load deployments" text={loadError}>
        <Button size="large" onClick={refresh}>
          Try again
        </Button>
      </EmptyPage>
    );
  }
  if (botErrors.length > 0) return null; // it is unknown whether these bots have deployed anything
  return (
    <EmptyPage
      icon={<Rocket />}
      title="Nothing deployed yet"
      text="Ask a bot to deploy a folder, or use Deploy in a bot’s workspace panel."
    />
  );
}
