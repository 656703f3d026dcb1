import { Globe, RefreshCw, ScrollText, Settings2, Square, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import {
  type DeployedApp,
  type DeploymentTone,
  deployedAppKey,
  deploymentStateBadge,
} from "@/lib/deployments/deployed-app";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import type { Bot } from "@/lib/records/bot";
import { formatFullTimestamp } from "@/lib/time/clock-time";
import { formatAgo } from "@/lib/time/recency";
import { useMinuteTimer } from "@/lib/time/use-minute-timer";
import { BotAvatar } from "@/mascot";
import { Banner, Button, ModalShell, Spinner, StatusTag } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { Tone } from "@/ui/tone";
import type { RowMarks } from "./deployment-list";
import { displayUrl } from "./display-url";
import { appStateText, deleteApp, redeployApp, stopApp } from "./use-deployments";

type RowAction = "redeploy" | "stop" | "delete";

export interface DeploymentRowProps {
  readonly app: DeployedApp;
  readonly marks: RowMarks;
  /** Undefined if the store does not know the bot. */
  readonly bot: Bot | undefined;
  readonly onEdit: () => void;
  readonly onShowLogs: () => void;
}

/** One published app with its state, its link and its actions. */
export function DeploymentRow({ app, marks, bot, ...actions }: DeploymentRowProps) {
  const name = app.name || app.slug;
  const { watch, isStillDeploying, isConfigSaved } = marks;
  const deployTitle = translate(app.status ? "deployments.redeployNamed" : "deployments.deployNamed", { name });
  const operation = useNamedAction<RowAction>({
    key: `app ${deployedAppKey(app)}`,
    title: deployTitle,
    doneNotice() {
      const text = appStateText(app);
      return text ? { title: name, text } : undefined;
    },
  });
  const { running, error } = operation;
  const isBusy = running !== undefined;
  const isDeploying = running === "redeploy";
  const [question, setQuestion] = useState<"stop" | "delete">();
  return (
    <li className="flex flex-col gap-2.5 px-4 py-3.5">
      <div className="flex flex-wrap items-start gap-x-4 gap-y-2.5">
        <div className="min-w-60 flex-1">
          <div className="flex min-h-6 items-center gap-2">
            <h2 className="truncate font-medium text-lg">{name}</h2>
            <StateTag status={app.status} isWatched={watch !== undefined} />
          </div>
          <p className="mt-0.5 flex flex-wrap items-center gap-x-1.5 text-ink-secondary text-sm">
            <span className="fact">{app.slug}</span>
            <span aria-hidden="true">·</span>
            {bot && <BotAvatar bot={bot} size={16} state="happy" animated={false} label="" />}
            <span>{bot?.name ?? app.botName}</span>
            <span aria-hidden="true">·</span>
            <DeployTime deployedAt={app.deployedAt} />
          </p>
          {app.url && <SiteLink url={app.url} isLive={app.status === "active"} />}
        </div>
        <div className="-ml-2.5 flex flex-wrap items-center gap-1 md:ml-0">
          <Button
            icon={<RefreshCw />}
            busy={isDeploying}
            disabled={(isBusy && !isDeploying) || watch !== undefined}
            aria-label={deployTitle}
            className="max-md:ml-2.5"
            onClick={() => void operation.run("redeploy", () => redeployApp(app))}
          >
            {translate(
              isDeploying ? "deployments.deploying" : app.status ? "deployments.redeploy" : "deployments.deploy",
            )}
          </Button>
          <RowButton
            label={translate("deployments.stop")}
            title={translate("deployments.stopNamed", { name })}
            icon={<Square />}
            busy={running === "stop"}
            disabled={isBusy || !app.status || app.status === "stopped"}
            onClick={() => setQuestion("stop")}
          />
          <RowButton
            label={translate("deployments.edit")}
            title={translate("deployments.editNamed", { name })}
            icon={<Settings2 />}
            disabled={isBusy}
            onClick={actions.onEdit}
          />
          <RowButton
            label={translate("deployments.logs")}
            title={translate("deployments.logsNamed", { name })}
            icon={<ScrollText />}
            disabled={!app.status}
            onClick={actions.onShowLogs}
          />
          <RowButton
            label={translate("common.delete")}
            title={translate("deployments.deleteNamed", { name })}
            icon={<Trash2 />}
            busy={running === "delete"}
            disabled={isBusy}
            className="text-danger!"
            onClick={() => setQuestion("delete")}
          />
        </div>
      </div>
      {error ? (
        <Banner closeLabel={translate("common.dismiss")} onClose={operation.clearError}>
          {error}
        </Banner>
      ) : (
        app.status === "failed" && app.error && <Banner>{app.error}</Banner>
      )}
      {isConfigSaved && !isBusy && <p className="text-ink-secondary text-sm">{translate("deployments.configSaved")}</p>}
      {watch && isStillDeploying && (
        <p role="status" className="text-ink-secondary text-sm">
          {translate("deployments.stillDeploying")}
        </p>
      )}
      {question && (
        <ActionQuestion
          action={question}
          app={app}
          botName={bot?.name || app.botName || translate("deployments.itsBot")}
          onCancel={() => setQuestion(undefined)}
          onConfirm={() => {
            setQuestion(undefined);
            if (question === "stop")
              void operation.run("stop", () => stopApp(app), undefined, {
                title: translate("deployments.stopNamed", { name }),
              });
            else
              void operation.run("delete", () => deleteApp(app), undefined, {
                title: translate("deployments.deleteNamed", { name }),
              });
          }}
        />
      )}
    </li>
  );
}

const TAG_TONES: Readonly<Record<DeploymentTone, Tone | undefined>> = {
  live: "success",
  working: "accent",
  failed: "danger",
  stopped: undefined,
  idle: undefined,
};

function StateTag({ status, isWatched }: { readonly status: string | null; readonly isWatched: boolean }) {
  const badge = deploymentStateBadge(status);
  const isWorking = isWatched || badge.tone === "working";
  return (
    <StatusTag tone={TAG_TONES[isWorking ? "working" : badge.tone]}>
      <span className="flex items-center gap-1">
        {isWorking && <Spinner className="size-3" />}
        {isWatched && badge.tone !== "working" ? translate("deployments.status.deploying") : badge.label}
      </span>
    </StatusTag>
  );
}

function DeployTime({ deployedAt }: { readonly deployedAt: string | null }) {
  useMinuteTimer();
  const time = Date.parse(deployedAt ?? "");
  if (Number.isNaN(time)) return <span>{translate("deployments.never")}</span>;
  return (
    <span title={formatFullTimestamp(time)}>{translate("deployments.deployedAt", { time: formatAgo(time) })}</span>
  );
}

function SiteLink({ url, isLive }: { readonly url: string; readonly isLive: boolean }) {
  return (
    <a
      href={url}
      title={url}
      className={classNames(
        "mt-1.5 flex w-fit max-w-full items-center gap-1.5 rounded-xs underline-offset-2 hover:underline",
        isLive ? "text-accent-text" : "text-ink-secondary",
      )}
      onClick={(event) => {
        event.preventDefault();
        openExternalLink(url);
      }}
    >
      <Globe className="size-3.5" />
      <span className="truncate">{displayUrl(url)}</span>
    </a>
  );
}

interface RowButtonProps {
  readonly label: string;
  /** The label with the app's name, for assistive technology. */
  readonly title: string;
  readonly icon: ReactNode;
  readonly busy?: boolean;
  readonly disabled: boolean;
  readonly className?: string;
  readonly onClick: () => void;
}

function RowButton({ label, title, busy = false, disabled, ...buttonProps }: RowButtonProps) {
  return (
    <Button variant="plain" aria-label={title} busy={busy} disabled={disabled && !busy} {...buttonProps}>
      {label}
    </Button>
  );
}

interface ActionQuestionProps {
  readonly action: "stop" | "delete";
  readonly app: DeployedApp;
  readonly botName: string;
  readonly onCancel: () => void;
  readonly onConfirm: () => void;
}

function ActionQuestion({ action, app, botName, ...answers }: ActionQuestionProps) {
  const name = app.name || app.slug || "app";
  const url = app.url && displayUrl(app.url);
  if (action === "stop") {
    return (
      <ModalShell
        open
        tone="neutral"
        title={translate("deployments.stopTitle", { name })}
        body={url ? translate("deployments.stopBodyAt", { url }) : translate("deployments.stopBody")}
        confirmLabel={translate("deployments.stopConfirm")}
        {...answers}
      />
    );
  }
  return (
    <ModalShell
      open
      title={translate("deployments.deleteTitle", { name })}
      body={
        url
          ? translate("deployments.deleteBodyAt", { url, bot: botName })
          : translate("deployments.deleteBody", { bot: botName })
      }
      confirmLabel={translate("deployments.deleteConfirm")}
      {...answers}
    />
  );
}
