import { Plus, RotateCw } from "lucide-react";
import { useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useLoading } from "@/lib/loading/use-loading";
import { useAction } from "@/lib/local-api/use-action";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { fleetAvailable } from "@/lib/settings/fleet";
import { useAppStore } from "@/store";
import { Button, CopyCommandRow, ErrorLine, LoadedView, SettingsCard, useFocusAfterAction } from "@/ui";
import { type CreatedWorkspace, CreateFleetWorkspaceForm } from "./create-fleet-workspace-form";
import { DeleteWorkspaceDialog } from "./delete-workspace-dialog";
import {
  deleteWorkspace,
  type FleetLog,
  type FleetStatus,
  fetchFleet,
  isManageable,
  suspendOrResumeWorkspace,
  upgradeFleet,
} from "./fleet";
import { FleetWorkspaceList } from "./fleet-workspace-list";
import { FleetWorkspaceUsers } from "./fleet-workspace-users";

/** The name of an action on all workspaces. No workspace has this name. */
const ALL = "*";

export interface FleetSettingsPageProps {
  /** Must be a stable function, because a change reloads the list. */
  readonly loadFleet?: () => Promise<FleetStatus>;
}

/** The "Workspaces" section of the settings: the workspaces that this server hosts for others. */
export function FleetSettingsPage({ loadFleet = fetchFleet }: FleetSettingsPageProps) {
  const isAvailable = useAppStore(({ config }) => config !== null && fleetAvailable(config));
  const loading = useLoading(loadFleet);
  const { value: fleet } = loading.loaded;
  const refreshing = useAction();
  /** Each running action is named after its workspace. */
  const action = useNamedAction<string>({ title: translate("workspaces.title") });
  const creation = useAction<CreatedWorkspace>({
    title: translate("workspaces.new"),
    doneNotice: ({ pairingLink }) => ({
      title: translate("remote.client.server.pairingLink"),
      text: pairingLink,
      shownMs: Number.POSITIVE_INFINITY,
    }),
  });
  const [log, setLog] = useState<FleetLog>([]);
  const [usersOf, setUsersOf] = useState<string>();
  const [toDelete, setToDelete] = useState<string>();
  const [isCreating, setCreating] = useState(false);
  const [pairingLink, setPairingLink] = useState("");
  const isBusy = action.running !== undefined;
  const newButton = useRef<HTMLButtonElement>(null);
  useFocusAfterAction(isBusy || creation.isRunning, newButton);
  if (!isAvailable) return null;

  const hasUsers = fleet?.workspaces.some((workspace) => workspace.slug === usersOf && isManageable(workspace));
  const showLogAndReload = (lines: FleetLog) => {
    setLog(lines);
    return loading.reload();
  };
  const runChange = (workspace: string, request: () => Promise<FleetLog>) =>
    action.run(workspace, async () => showLogAndReload(await request()));

  return (
    <SettingsCard title={translate("workspaces.title")} subtitle={translate("workspaces.subtitle")}>
      <div className="grid grid-cols-1 gap-4">
        <div className="flex flex-wrap gap-2">
          <Button
            icon={<RotateCw />}
            busy={refreshing.isRunning}
            disabled={isBusy}
            onClick={() => {
              action.clearError();
              void refreshing.run(loading.reload);
            }}
          >
            {translate("workspaces.refresh")}
          </Button>
          <Button
            ref={newButton}
            icon={<Plus />}
            aria-expanded={isCreating}
            disabled={isBusy || creation.isRunning}
            onClick={() => {
              creation.clearError();
              setCreating(!isCreating);
            }}
          >
            {translate("workspaces.new")}
          </Button>
          <Button
            busy={action.running === ALL}
            disabled={(isBusy && action.running !== ALL) || !fleet?.workspaces.length}
            onClick={() =>
              runChange(ALL, async () => {
                const lines = await upgradeFleet();
                return lines.length > 0 ? lines : [translate("workspaces.upgraded")];
              })
            }
          >
            {translate(action.running === ALL ? "workspaces.working" : "workspaces.upgradeAll")}
          </Button>
        </div>
        {isCreating && fleet && (
          <CreateFleetWorkspaceForm
            domain={fleet.domain}
            disabled={isBusy}
            creation={creation}
            onCreated={(created) => {
              setCreating(false);
              setPairingLink(created.pairingLink);
              void showLogAndReload(created.log);
            }}
          />
        )}
        {pairingLink && (
          <div>
            <p className="mb-1.5 font-medium">{translate("remote.client.server.pairingLink")}</p>
            <CopyCommandRow command={pairingLink} copyLabel={translate("people.copy")} />
          </div>
        )}
        <ErrorLine text={action.error} />
        <LoadedView of={loading} loading={translate("common.checking")}>
          {(known) => (
            <FleetWorkspaceList
              fleet={known}
              isBusy={isBusy}
              onAction={(name, { slug }) => {
                if (name === "users") setUsersOf(slug === usersOf ? undefined : slug);
                else if (name === "delete") setToDelete(slug);
                else void runChange(slug, () => suspendOrResumeWorkspace(slug, name));
              }}
            />
          )}
        </LoadedView>
        {usersOf !== undefined && hasUsers && (
          <FleetWorkspaceUsers key={usersOf} slug={usersOf} onChanged={showLogAndReload} />
        )}
        {log.length > 0 && <FleetLogView lines={log} />}
      </div>
      {toDelete !== undefined && (
        <DeleteWorkspaceDialog
          slug={toDelete}
          onCancel={() => setToDelete(undefined)}
          onConfirm={(keepData) => {
            setToDelete(undefined);
            void runChange(toDelete, () => deleteWorkspace(toDelete, keepData));
          }}
        />
      )}
    </SettingsCard>
  );
}

function FleetLogView({ lines }: { readonly lines: FleetLog }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
    <pre role="log" tabIndex={0} className="fact max-h-48 overflow-auto whitespace-pre-wrap rounded-md bg-inset p-3">
      {lines.join("\n")}
    </pre>
  );
}
