import type { AccessGrant, AccessGrantRequest, SavedWorkspace, SharedFolder } from "@shared/bridge/remote-access";
import { FolderPlus, X } from "lucide-react";
import { type ReactNode, useEffect, useId, useRef, useState } from "react";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { pollInTurn } from "@/lib/polling/poll-in-turn";
import { Button, ErrorLine, IconButton, SettingsCard } from "@/ui";
import { computerSharingBridge } from "../bridges";
import { useBridgeAction } from "./use-bridge-action";

const POLL_MS = 3000;

const MAX_FOLDERS = 20;

interface ComputerAccessDialogProps {
  readonly workspace: SavedWorkspace;
  readonly onClose: () => void;
}

/**
 * Shares parts of this computer with the bots of one workspace. Use the workspace's id as the React key, because the
 * dialog's state belongs to one workspace.
 */
export function ComputerAccessDialog({ workspace, onClose }: ComputerAccessDialogProps) {
  const { grant, choices, setChoices, loadError, applyChange } = useAccessGrant(workspace.id);
  const action = useBridgeAction();
  const card = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const opener = document.activeElement;
    card.current?.scrollIntoView({ block: "start" });
    card.current?.focus({ preventScroll: true });
    return () => {
      if (opener instanceof HTMLElement && isFocusLost()) focusFirstOf([opener]);
    };
  }, []);

  const sharing = computerSharingBridge();
  if (!sharing) return null;
  const { folders, terminal, computer } = choices ?? NOTHING;
  const isLocked = action.isRunning || !choices;
  const hasChoice = folders.length > 0 || terminal || computer;
  const change = (changes: Partial<AccessGrantRequest>) => setChoices({ folders, terminal, computer, ...changes });

  const chooseFolder = () =>
    action.run(async () => {
      const folder = await sharing.chooseFolder();
      if (folder && !folders.some(({ path }) => path === folder.path)) change({ folders: [...folders, folder] });
    });
  const saveAccess = () => action.run(() => applyChange(sharing.save(workspace.id, { folders, terminal, computer })));
  const revoke = () => action.run(() => applyChange(sharing.revoke(workspace.id)));
  return (
    <div ref={card} tabIndex={-1} className="rounded-lg outline-none">
      <SettingsCard
        title={`Computer access · ${workspace.name}`}
        subtitle={workspace.origin}
        action={<IconButton icon={<X />} label="Close computer access" onClick={onClose} />}
      >
        <div className="grid gap-4">
          <div>
            <p role="status" className="font-medium">
              {statusText(grant)}
            </p>
            <p className="mt-1 text-ink-secondary">
              Choose what this workspace’s bots can use. Shared files and screen content may be sent to its AI provider.
              Access stays on when you switch workspaces, until you stop sharing or close the desktop app.
            </p>
          </div>
          <fieldset disabled={isLocked} className="min-w-0">
            <legend className="font-medium">Shared folders</legend>
            {folders.length === 0 && (
              <p className="mt-1 text-ink-secondary text-sm">
                No folders shared. New folders are read-only by default.
              </p>
            )}
            <ul>
              {folders.map((folder) => (
                <FolderRow
                  key={folder.path}
                  folder={folder}
                  onChange={(changed) =>
                    change({ folders: folders.map((other) => (other === folder ? changed : other)) })
                  }
                  onRemove={() => change({ folders: folders.filter((other) => other !== folder) })}
                />
              ))}
            </ul>
            <Button
              className="mt-2"
              icon={<FolderPlus />}
              disabled={folders.length >= MAX_FOLDERS}
              onClick={chooseFolder}
            >
              Choose folder
            </Button>
            <p className="mt-2 text-ink-secondary text-sm">
              Small files only (256 KB). Folder access does not follow links or delete files.
            </p>
          </fieldset>
          <fieldset disabled={isLocked} className="grid min-w-0 gap-3">
            <legend className="mb-2 font-medium">Broader access · optional</legend>
            <CheckboxRow
              label="Unrestricted terminal"
              isChecked={terminal}
              onChange={(isChecked) => change({ terminal: isChecked })}
            >
              Run commands as you. This can access or delete files anywhere you can, including credentials—not just the
              folders above.
            </CheckboxRow>
            <CheckboxRow
              label="Computer control"
              isChecked={computer}
              onChange={(isChecked) => change({ computer: isChecked })}
            >
              View your screen and operate your signed-in apps, outside the shared folders. Requires local computer
              control and OS permissions.
            </CheckboxRow>
          </fieldset>
          <ErrorLine text={action.error || loadError || grant?.error || ""} />
          <div className="flex flex-wrap gap-2">
            <Button
              variant="accent"
              size="large"
              busy={action.isRunning}
              disabled={!choices || !hasChoice}
              onClick={saveAccess}
            >
              {grant?.enabled ? "Save access" : "Share selected access"}
            </Button>
            {grant?.enabled && (
              <Button variant="danger" size="large" disabled={action.isRunning} onClick={revoke}>
                Stop sharing
              </Button>
            )}
          </div>
          {grant?.enabled && (
            <p className="text-ink-secondary text-sm">
              Stopping blocks new requests and cancels running work where possible. An action already sent to an app may
              still finish.
            </p>
          )}
        </div>
      </SettingsCard>
    </div>
  );
}

const NOTHING: AccessGrantRequest = { folders: [], terminal: false, computer: false };

function statusText(grant: AccessGrant | undefined): string {
  if (!grant) return "Loading access…";
  if (!grant.enabled) return "Not shared";
  return grant.connected ? "Sharing while this desktop is open" : "Waiting for the workspace to connect";
}

/**
 * The grant as the shell last reported it, and the user's choices. The choices are initialised from the first report,
 * so that nothing can be saved over a grant that was never shown. Later reports do not change them.
 */
function useAccessGrant(workspaceId: string) {
  const [grant, setGrant] = useState<AccessGrant>();
  const [choices, setChoices] = useState<AccessGrantRequest>();
  const [hasFailed, setFailed] = useState(false);
  /** Increases whenever a change begins or ends, since a read that overlaps one may return the old grant. */
  const changes = useRef(0);

  useEffect(
    () =>
      pollInTurn(async (signal) => {
        const changesBefore = changes.current;
        try {
          const response = await computerSharingBridge()?.state(workspaceId);
          if (response && !signal.aborted && changes.current === changesBefore) {
            setGrant(response);
            setChoices((current) => current ?? response);
          }
        } catch {
          setFailed(true);
        }
        return POLL_MS;
      }),
    [workspaceId],
  );

  async function applyChange(change: Promise<AccessGrant | null | undefined>) {
    changes.current++;
    try {
      const response = await change;
      if (!response) return;
      setGrant(response);
      setChoices(response);
    } finally {
      changes.current++;
    }
  }
  const loadError = hasFailed && !grant ? "Could not load computer access. Reopen this page to try again." : "";
  return { grant, choices, setChoices, loadError, applyChange };
}

interface FolderRowProps {
  readonly folder: SharedFolder;
  readonly onChange: (folder: SharedFolder) => void;
  readonly onRemove: () => void;
}

function FolderRow({ folder, onChange, onRemove }: FolderRowProps) {
  return (
    <li className="flex items-start gap-3 border-b py-2">
      <div className="flex min-w-0 flex-1 flex-wrap items-start gap-x-3 gap-y-1">
        <div className="min-w-40 flex-1">
          <div className="truncate font-medium">{folder.name}</div>
          <div className="fact break-all text-ink-secondary text-sm">{folder.path}</div>
        </div>
        <label className="flex min-h-control items-center gap-2">
          <input
            type="checkbox"
            className="size-4 accent-accent"
            checked={folder.write}
            onChange={({ target }) => onChange({ ...folder, write: target.checked })}
          />
          Allow edits
        </label>
      </div>
      <IconButton icon={<X />} label={`Remove ${folder.name}`} onClick={onRemove} />
    </li>
  );
}

interface CheckboxRowProps {
  readonly label: string;
  readonly isChecked: boolean;
  readonly onChange: (isChecked: boolean) => void;
  /** Explains what the option allows. */
  readonly children: ReactNode;
}

function CheckboxRow({ label, isChecked, onChange, children }: CheckboxRowProps) {
  const detailId = useId();
  return (
    <div>
      <label className="flex w-fit items-center gap-2 font-medium">
        <input
          type="checkbox"
          className="size-4 accent-accent"
          aria-describedby={detailId}
          checked={isChecked}
          onChange={({ target }) => onChange(target.checked)}
        />
        {label}
      </label>
      <p id={detailId} className="mt-0.5 ml-6 text-ink-secondary text-sm">
        {children}
      </p>
    </div>
  );
}
