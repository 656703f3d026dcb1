import { RefreshCw, Rocket } from "lucide-react";
import { useState } from "react";
import { type DeployedApp, deployedAppKey } from "@/lib/deployments/deployed-app";
import { translate } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import { Banner, Button, EmptyPage, IconButton, LoadingLine, ModalShell, PageHeader, SelectField } from "@/ui";
import { AppConfigEditor } from "./app-config-editor";
import { marksOf } from "./deployment-list";
import { DeploymentRow } from "./deployment-row";
import { displayUrl } from "./display-url";
import { LogsSheet } from "./logs-sheet";
import { type Deployments, useDeployments } from "./use-deployments";

const ALL_BOTS = "all";

interface Question {
  readonly action: "stop" | "delete";
  readonly row: DeployedApp;
}

/** Lists the sites and apps that all bots have published, with their live links. */
export function DeploymentsScreen({ onBack }: { readonly onBack: () => void }) {
  const deployments = useDeployments();
  const bots = useAppStore((state) => state.bots);
  const [chosenBotId, setChosenBotId] = useState(ALL_BOTS);
  const [question, setQuestion] = useState<Question>();
  const [editingRow, setEditingRow] = useState<DeployedApp>();
  const [logsKey, setLogsKey] = useState<string>();

  const { rows, phase, loadError, botErrors, isRefreshing } = deployments;
  const isReady = phase === "ready";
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
              disabled={phase === "loading"}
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
                  onRedeploy={() => void deployments.redeploy(row)}
                  onStop={() => setQuestion({ action: "stop", row })}
                  onEdit={() => setEditingRow(row)}
                  onShowLogs={() => setLogsKey(deployedAppKey(row))}
                  onDelete={() => setQuestion({ action: "delete", row })}
                  onDismissError={() => deployments.dismissRowError(row)}
                />
              ))}
            </ul>
          ) : (
            <Placeholder deployments={deployments} />
          )}
        </div>
      </div>
      {logsRow && <LogsSheet key={logsKey} app={logsRow} onClose={() => setLogsKey(undefined)} />}
      {editingRow && (
        <AppConfigEditor
          app={editingRow}
          onClose={() => setEditingRow(undefined)}
          onSaved={({ name }) => {
            deployments.noteSavedConfig(editingRow, name);
            setEditingRow(undefined);
          }}
        />
      )}
      {question && (
        <ActionQuestion
          {...question}
          botName={nameOf(question.row) || "its bot"}
          onCancel={() => setQuestion(undefined)}
          onConfirm={() => {
            setQuestion(undefined);
            void (question.action === "stop" ? deployments.stop(question.row) : deployments.remove(question.row));
          }}
        />
      )}
    </main>
  );
}

function countText(rows: readonly DeployedApp[]): string {
  const live = rows.filter(({ status }) => status === "active").length;
  return `${rows.length} ${rows.length === 1 ? "app" : "apps"} · ${live} live`;
}

/** Shown in place of the list. */
function Placeholder({
  deployments: { phase, loadError, botErrors, tryAgain },
}: {
  readonly deployments: Deployments;
}) {
  if (phase === "loading") {
    return <LoadingLine isCentered>Loading deployments…</LoadingLine>;
  }
  if (phase === "error") {
    return (
      <EmptyPage icon={<Rocket />} title="Couldn’t load deployments" text={loadError}>
        <Button size="large" onClick={tryAgain}>
          Try again
        </Button>
      </EmptyPage>
    );
  }
  if (botErrors.length > 0) return null; // what they have deployed is unknown
  return (
    <EmptyPage
      icon={<Rocket />}
      title="Nothing deployed yet"
      text="Ask a bot to deploy a folder, or use Deploy in a bot’s workspace panel."
    />
  );
}

interface ActionQuestionProps extends Question {
  readonly botName: string;
  readonly onCancel: () => void;
  readonly onConfirm: () => void;
}

function ActionQuestion({ action, row, botName, ...answers }: ActionQuestionProps) {
  const name = row.name || row.slug || "app";
  const at = row.url ? ` at ${displayUrl(row.url)}` : "";
  if (action === "stop") {
    return (
      <ModalShell
        open
        tone="neutral"
        title={`Stop ${name}?`}
        body={`The live site${at} goes offline. The app stays here, and Redeploy brings it back.`}
        confirmLabel="Stop site"
        {...answers}
      />
    );
  }
  return (
    <ModalShell
      open
      title={`Delete ${name}?`}
      body={`This takes the live site${at} down and removes the app from ${botName}. Anyone with the link will no longer reach it. This cannot be undone.`}
      confirmLabel="Delete and take down"
      {...answers}
    />
  );
}
