import type { SavedWorkspace } from "@shared/bridge/remote-access";
import { ignored } from "@shared/errors/ignored";
import { Check, Cloud, Monitor, Trash2 } from "lucide-react";
import { type FormEvent, useEffect, useState } from "react";
import { useShellState } from "@/lib/loading/use-shell-state";
import type { Action } from "@/lib/local-api/use-action";
import { useAppStore } from "@/store";
import {
  Button,
  CopyCommandRow,
  Disclosure,
  ErrorLine,
  Field,
  IconButton,
  LoadError,
  Plate,
  SettingsCard,
  TextField,
} from "@/ui";
import { computerSharingBridge, savedWorkspacesBridge } from "../bridges";
import { addWorkspace } from "./add-workspace";
import { ComputerAccessDialog } from "./computer-access-dialog";
import { useBridgeAction } from "./use-bridge-action";

const THIS_COMPUTER: SavedWorkspace = { id: "local", name: "This computer", origin: "" };

const MAX_NAME_LENGTH = 60;

const readWorkspaces = async () => savedWorkspacesBridge()?.state();

/** The "Connected workspaces" section of the settings: which computer's bots this window shows. */
export function WorkspacesSection() {
  if (savedWorkspacesBridge()) return <Workspaces />;
  return <p>Manage workspace connections in the desktop app.</p>;
}

function Workspaces() {
  const { state, hasFailed, reload } = useShellState(readWorkspaces);
  const action = useBridgeAction();
  const [sharedWithId, setSharedWithId] = useRequestedWorkspace();
  const isSharingEnabled = useAppStore(({ config }) => config?.features.sharedComputers === true);
  const canShare = isSharingEnabled && computerSharingBridge() !== null;
  const sharedWith = canShare && state?.environments.find(({ id }) => id === sharedWithId);

  const runChange = (work: () => Promise<unknown>) =>
    action.run(async () => {
      await work();
      await reload();
    });
  return (
    <>
      <p className="text-ink-secondary">
        One desktop app, wherever your bots live. Switching workspaces does not move or replace your bots,
        conversations, or provider accounts.
      </p>
      <SettingsCard
        title="Your workspaces"
        subtitle="Saved on this computer. Your hosted bots keep running when you switch away."
      >
        {state ? (
          <ul>
            {[THIS_COMPUTER, ...state.environments].map((workspace) => (
              <WorkspaceRow
                key={workspace.id}
                workspace={workspace}
                isCurrent={workspace.id === state.activeId}
                isBusy={action.isRunning}
                // The shell then shows the other workspace in this window, so there is nothing to reload.
                onSwitch={() => action.run(async () => savedWorkspacesBridge()?.switch(workspace.id))}
                onShare={canShare ? () => setSharedWithId(workspace.id) : undefined}
                onForget={() => runChange(async () => savedWorkspacesBridge()?.forget(workspace.id))}
              />
            ))}
          </ul>
        ) : hasFailed ? (
          <LoadError
            reason="Saved workspaces could not be loaded."
            onRetry={() => void reload().catch(ignored("the list shows the error"))}
          />
        ) : (
          <p role="status" className="text-ink-secondary">
            Loading workspaces…
          </p>
        )}
      </SettingsCard>
      {sharedWith && (
        <ComputerAccessDialog key={sharedWith.id} workspace={sharedWith} onClose={() => setSharedWithId(undefined)} />
      )}
      <ConnectWorkspaceCard
        action={action}
        error={action.error}
        onConnect={(link, name) => runChange(() => addWorkspace(link, name))}
      />
    </>
  );
}

/** The workspace whose computer access was requested, at first by the page's URL and later by the shell. */
function useRequestedWorkspace() {
  const [requestedId, setRequestedId] = useState(
    () => new URLSearchParams(location.search).get("share-computer") ?? undefined,
  );
  useEffect(() => {
    removeShareParameter();
    return savedWorkspacesBridge()?.onOpenSettings((id) => {
      if (id) setRequestedId(id);
      removeShareParameter();
    });
  }, []);
  return [requestedId, setRequestedId] as const;
}

function removeShareParameter(): void {
  const url = new URL(location.href);
  if (!url.searchParams.has("share-computer")) return;
  url.searchParams.delete("share-computer");
  history.replaceState(history.state, "", url);
}

interface WorkspaceRowProps {
  readonly workspace: SavedWorkspace;
  readonly isCurrent: boolean;
  readonly isBusy: boolean;
  readonly onSwitch: () => void;
  /** Undefined if this computer cannot be shared. */
  readonly onShare: (() => void) | undefined;
  readonly onForget: () => void;
}

function WorkspaceRow({ workspace, isCurrent, isBusy, onSwitch, onShare, onForget }: WorkspaceRowProps) {
  const { id, name, origin } = workspace;
  const isSaved = id !== THIS_COMPUTER.id;
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 border-t py-2.5 first:border-t-0 first:pt-0 last:pb-0">
      <Plate size="medium">{isSaved ? <Cloud /> : <Monitor />}</Plate>
      <div className="min-w-40 flex-1">
        <div className="truncate font-medium">{name}</div>
        <div className="truncate text-ink-secondary text-sm">{origin || "Local bots and conversations"}</div>
      </div>
      <div className="flex items-center gap-1.5">
        {isCurrent ? (
          <span className="flex items-center gap-1 px-2 text-ink-secondary">
            <Check className="text-success" /> Current
          </span>
        ) : (
          <Button aria-label={`Switch to ${name}`} disabled={isBusy} onClick={onSwitch}>
            Switch
          </Button>
        )}
        {isSaved && onShare && (
          <Button aria-label={`Computer access for ${name}`} disabled={isBusy} onClick={onShare}>
            Computer access
          </Button>
        )}
        {isSaved && <IconButton icon={<Trash2 />} label={`Forget ${name}`} disabled={isBusy} onClick={onForget} />}
      </div>
    </li>
  );
}

interface ConnectWorkspaceCardProps {
  readonly action: Action;
  readonly error: string;
  readonly onConnect: (link: string, name: string) => void;
}

function ConnectWorkspaceCard({ action, error, onConnect }: ConnectWorkspaceCardProps) {
  const [link, setLink] = useState("");
  const [name, setName] = useState("");
  function connect(event: FormEvent) {
    event.preventDefault();
    if (link.trim()) onConnect(link.trim(), name.trim());
  }
  return (
    <SettingsCard
      title="Connect hosted workspace"
      subtitle="Already running Orvane Zoravar on a VPS, server, or another computer? Connect it here."
    >
      <form className="grid gap-4" onSubmit={connect}>
        <Field label="Workspace address or pairing link">
          {(id) => (
            <TextField
              id={id}
              required
              placeholder="https://bots.company.example"
              autoCapitalize="none"
              autoCorrect="off"
              autoComplete="off"
              spellCheck={false}
              value={link}
              onChange={({ target }) => setLink(target.value)}
            />
          )}
        </Field>
        <Field label="Name (optional)">
          {(id) => (
            <TextField
              id={id}
              maxLength={MAX_NAME_LENGTH}
              placeholder="My cloud workspace"
              value={name}
              onChange={({ target }) => setName(target.value)}
            />
          )}
        </Field>
        <p className="text-ink-secondary text-sm">
          Paste a pairing link from your server’s Settings → Remote access, or enter its address and sign in there. Your
          desktop stays connected afterward.
        </p>
        <Disclosure label="Need a pairing code?">
          <p>Run this on the server and copy the link it prints:</p>
          <CopyCommandRow command={'npx opennibbbot pair --label "My desktop"'} />
        </Disclosure>
        <ErrorLine text={error} />
        <Button
          type="submit"
          variant="accent"
          size="large"
          className="justify-self-start"
          busy={action.isRunning}
          disabled={!link.trim()}
        >
          Connect workspace
        </Button>
      </form>
    </SettingsCard>
  );
}
