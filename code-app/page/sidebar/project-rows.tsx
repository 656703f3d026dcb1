import type { Agent, Workspace } from "@shared/code/daemon-protocol";
import { Folder, Plus, Trash2, TriangleAlert } from "lucide-react";
import { useId, useRef } from "react";
import { navigate, pageState, requireDaemon, runAction, usePageState } from "../state/store";
import { Button, IconButton } from "../ui/controls";

const ROW = "flex h-button min-w-0 items-center gap-2 rounded-md px-2 text-left transition-colors hover:bg-raised";

/** A project and its chats, newest first. */
export function ProjectRows({
  workspace,
  agents,
}: {
  readonly workspace: Workspace;
  readonly agents: readonly Agent[];
}) {
  const { route } = usePageState();
  const { id, name, folder } = workspace;
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();

  async function deleteProject() {
    dialog.current?.close();
    await requireDaemon().deleteProject(id);
    const { route } = pageState();
    if (route.screen === "chat" && agents.some((agent) => agent.id === route.agentId)) navigate({ screen: "home" });
  }
  return (
    <section aria-label={name} className="mb-2">
      <div className="group flex h-button items-center gap-2 pl-2">
        <Folder className="text-ink-secondary" />
        <h3 title={folder} className="min-w-0 flex-1 truncate font-medium">
          {name}
        </h3>
        <IconButton
          label={`Delete ${name}`}
          className="opacity-0 group-focus-within:opacity-100 group-hover:opacity-100"
          onClick={() => dialog.current?.showModal()}
        >
          <Trash2 />
        </IconButton>
        <IconButton
          label={`New chat in ${name}`}
          className="-ml-2"
          onClick={() => navigate({ screen: "project", workspaceId: id })}
        >
          <Plus />
        </IconButton>
      </div>
      <ul className="ml-4 border-l border-hairline pl-1.5">
        {agents.toReversed().map((agent) => (
          <li key={agent.id}>
            <button
              type="button"
              aria-current={route.screen === "chat" && route.agentId === agent.id}
              onClick={() => navigate({ screen: "chat", agentId: agent.id })}
              className={`${ROW} w-full aria-[current=true]:bg-raised aria-[current=true]:font-medium`}
            >
              <span className="flex-1 truncate">{agent.title}</span>
              <StatusDot agent={agent} />
            </button>
          </li>
        ))}
      </ul>
      <dialog
        ref={dialog}
        aria-labelledby={titleId}
        className="m-auto w-105 rounded-xl bg-card p-5 pb-4 text-ink shadow-lg inset-ring inset-ring-danger/55 backdrop:bg-scrim"
      >
        <div className="flex gap-3">
          <TriangleAlert className="mt-0.5 size-5 text-danger" />
          <div className="min-w-0 flex-1">
            <h2 id={titleId} className="text-xl font-semibold wrap-anywhere">
              Delete {name}?
            </h2>
            <p className="mt-2 text-ink-secondary">
              Its chats are deleted. The folder and its files stay on this computer.
            </p>
          </div>
        </div>
        <div className="mt-5 flex justify-end gap-2">
          <Button onClick={() => dialog.current?.close()}>Cancel</Button>
          <Button look="danger" onClick={() => runAction(deleteProject, `delete ${id}`)}>
            Delete
          </Button>
        </div>
      </dialog>
    </section>
  );
}

function StatusDot({ agent }: { readonly agent: Agent }) {
  if (agent.status !== "running") return null;
  const isWaiting = agent.pendingPermissions.length > 0;
  const label = isWaiting ? "Waiting for you" : "Working";
  const look = isWaiting ? "bg-waiting" : "bg-working motion-safe:animate-breathe";
  return <span role="img" aria-label={label} title={label} className={`size-2 flex-none rounded-full ${look}`} />;
}
