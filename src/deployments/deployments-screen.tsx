import { Rocket } from "lucide-react";
import { useState } from "react";
import { type DeployedApp, deployedAppKey } from "@/lib/deployments/deployed-app";
import { translate, translateCount } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import {
  Banner,
  Button,
  CardList,
  EmptyPage,
  LoadingRows,
  RefreshButton,
  RefreshedContent,
  SelectField,
  ToolPage,
} from "@/ui";
import { AppConfigEditor } from "./app-config-editor";
import { marksOf } from "./deployment-list";
import { DeploymentRow } from "./deployment-row";
import { LogsSheet } from "./logs-sheet";
import { useDeployments } from "./use-deployments";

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
    <ToolPage
      title={translate("sidebar.nav.deployments")}
      detail={isReady && rows.length > 0 && countText(rows)}
      description={translate("deployments.description")}
      backLabel={translate("phone.back")}
      onBack={onBack}
      actions={
        <>
          {botChoices.length > 1 && (
            <SelectField
              label={translate("deployments.filter")}
              className="max-w-40 phone:max-w-28"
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
          <RefreshButton
            label={translate("deployments.refresh")}
            busy={isRefreshing}
            disabled={!isReady && !loadError}
            onClick={deployments.refresh}
          />
        </>
      }
    >
      <RefreshedContent
        state={isReady ? "ready" : loadError ? "error" : "loading"}
        error={loadError}
        icon={<Rocket />}
        errorTitle={translate("deployments.loadFailed")}
        onRetry={deployments.refresh}
        onDismissError={deployments.dismissLoadError}
        loading={<LoadingRows isCard label={translate("deployments.loading")} />}
      >
        {botErrors.length > 0 && (
          <Banner action={<Button onClick={deployments.refresh}>{translate("common.tryAgain")}</Button>}>
            {botErrors.map((failed) => (
              <p key={failed.botId}>
                {translate("deployments.botFailed", { name: nameOf(failed), reason: failed.error })}
              </p>
            ))}
          </Banner>
        )}
        {rows.length > 0 && (
          <CardList aria-label={translate("sidebar.nav.deployments")}>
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
          </CardList>
        )}
        {/* What a bot with an error has deployed is unknown. */}
        {rows.length === 0 && botErrors.length === 0 && (
          <EmptyPage
            icon={<Rocket />}
            title={translate("deployments.empty")}
            text={translate("deployments.emptyHint")}
          />
        )}
      </RefreshedContent>
      {logsRow && <LogsSheet key={logsKey} app={logsRow} onClose={() => setLogsKey(undefined)} />}
      {editingRow && <AppConfigEditor app={editingRow} onClose={() => setEditingRow(undefined)} />}
    </ToolPage>
  );
}

function countText(rows: readonly DeployedApp[]): string {
  const live = rows.filter(({ status }) => status === "active").length;
  return `${translateCount("deployments.apps", rows.length)} · ${translate("deployments.live", { count: live })}`;
}
