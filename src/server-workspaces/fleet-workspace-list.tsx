import { Trash2 } from "lucide-react";
import { Fragment } from "react";
import { isNativeIos } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { formatCostUsd } from "@/lib/usage/usage";
import { Button, IconButton, StatusTag } from "@/ui";
import { BUSY_PROPS } from "@/ui/button";
import { type FleetStatus, type FleetWorkspace, isManageable } from "./fleet";

type WorkspaceAction = "users" | "suspend" | "resume" | "delete";

export interface FleetWorkspaceListProps {
  readonly fleet: FleetStatus;
  readonly isBusy: boolean;
  readonly onAction: (action: WorkspaceAction, workspace: FleetWorkspace) => void;
}

/** The table of workspaces. In a narrow window, each workspace's actions are below it. */
export function FleetWorkspaceList({ fleet: { domain, workspaces }, isBusy, onAction }: FleetWorkspaceListProps) {
  if (workspaces.length === 0) return <p className="text-ink-secondary">{translate("workspaces.empty", { domain })}</p>;
  return (
    <table className="w-full text-start max-sm:block">
      <thead className="text-ink-secondary text-xs max-sm:sr-only">
        <tr className="*:pb-1.5 *:text-start *:font-medium">
          <th>{translate("workspaces.colWorkspace")}</th>
          <th>{translate("workspaces.colState")}</th>
          {!isNativeIos() && <th>{translate("workspaces.colMonth")}</th>}
          <td />
        </tr>
      </thead>
      <tbody className="max-sm:block">
        {workspaces.map((workspace) => (
          <WorkspaceRow key={workspace.slug} workspace={workspace} isBusy={isBusy} onAction={onAction} />
        ))}
      </tbody>
    </table>
  );
}

interface WorkspaceRowProps extends Omit<FleetWorkspaceListProps, "fleet"> {
  readonly workspace: FleetWorkspace;
}

function WorkspaceRow({ workspace, isBusy, onAction }: WorkspaceRowProps) {
  const { slug, host, status, usage } = workspace;
  const isSuspended = status === "suspended";
  const address = hostAddress(host);
  const actionProps = (action: WorkspaceAction) =>
    isBusy ? BUSY_PROPS : { onClick: () => onAction(action, workspace) };
  return (
    <tr className="border-t *:py-2.5 max-sm:flex max-sm:first:border-t-0 max-sm:flex-wrap max-sm:items-center max-sm:gap-x-3 max-sm:py-2 max-sm:*:py-1 sm:*:pr-4 sm:*:last:pr-0">
      <th scope="row" className="w-full text-start font-medium sm:max-w-0">
        <span className="wrap-anywhere block">{slug}</span>
        <span className="wrap-anywhere block text-balance font-normal text-ink-secondary text-sm">
          {address ? (
            <a href={address} target="_blank" rel="noopener noreferrer" className="underline underline-offset-2">
              <HostName host={host} />
            </a>
          ) : (
            host
          )}
        </span>
      </th>
      <td className="whitespace-nowrap">
        <WorkspaceState workspace={workspace} />
      </td>
      {!isNativeIos() && <UsageCell usage={usage} />}
      <td className="max-sm:w-full">
        {isManageable(workspace) ? (
          <div className="flex justify-end gap-2 max-sm:justify-start">
            <Button {...actionProps("users")}>{translate("workspaces.users")}</Button>
            <Button {...actionProps(isSuspended ? "resume" : "suspend")}>
              {translate(isSuspended ? "workspaces.resume" : "workspaces.suspend")}
            </Button>
            <IconButton
              icon={<Trash2 className="text-danger" />}
              label={translate("workspaces.delete")}
              {...actionProps("delete")}
            />
          </div>
        ) : (
          <p className="text-ink-secondary text-sm">{translate("workspaces.recoveryHint")}</p>
        )}
      </td>
    </tr>
  );
}

function UsageCell({ usage: { costUsd, billableUsd, turns } }: Pick<FleetWorkspace, "usage">) {
  return (
    <td
      className="fact whitespace-nowrap"
      title={turns === undefined ? undefined : translate("workspaces.turns", { turns })}
    >
      {formatCostUsd(costUsd) || "—"}
      {billableUsd !== undefined && <span className="text-ink-secondary">{` · ${formatCostUsd(billableUsd)}`}</span>}
    </td>
  );
}

function WorkspaceState({ workspace: { status, live } }: { readonly workspace: FleetWorkspace }) {
  if (status === "provisioning") return <StatusTag tone="warning">{translate("workspaces.provisioning")}</StatusTag>;
  if (status === "suspended") return <StatusTag tone="warning">{translate("workspaces.suspended")}</StatusTag>;
  if (status === "error") return <StatusTag tone="danger">{translate("workspaces.error")}</StatusTag>;
  if (status === "retained") return <StatusTag tone="danger">{translate("workspaces.retained")}</StatusTag>;
  const isServing = live === "active";
  return (
    <StatusTag tone={isServing && status === "running" ? "success" : "danger"}>
      {isServing ? translate("workspaces.running") : live}
    </StatusTag>
  );
}

/** A host name that wraps only after a dot. */
function HostName({ host }: Pick<FleetWorkspace, "host">) {
  return host.split(/(?<=\.)/).map((label, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: labels can repeat, and have no state
    <Fragment key={index}>
      {label}
      <wbr />
    </Fragment>
  ));
}

/** The URL of a workspace. Undefined if the server sent something other than a host name. */
function hostAddress(host: string): string | undefined {
  return /^[\p{L}\p{N}.-]+(:\d+)?$/u.test(host) ? `https://${host}` : undefined;
}
