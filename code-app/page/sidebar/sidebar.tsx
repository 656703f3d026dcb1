import { Bot, FolderOpen, Settings } from "lucide-react";
import { chooseBot, loadAccount } from "../state/account";
import { chooseProject } from "../state/connection";
import { navigate, runAction, usePageState } from "../state/store";
import { IconButton, Select } from "../ui/controls";
import { ModeSwitcher } from "./mode-switcher";
import { ProjectRows } from "./project-rows";

export function Sidebar() {
  const { overview, bots, bot } = usePageState();
  const offered = bot && !bots.some(({ id }) => id === bot.id) ? [bot, ...bots] : bots;
  return (
    <aside className="flex w-68 max-w-[40%] flex-none flex-col border-r border-hairline bg-panel">
      <div className="flex h-13.5 flex-none items-center justify-between px-2.5">
        <ModeSwitcher />
        <IconButton label="Open a folder…" onClick={() => runAction(chooseProject, "open folder")}>
          <FolderOpen />
        </IconButton>
      </div>
      <nav aria-label="Projects" className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        <h2 className="px-2 py-1 text-xs font-medium text-ink-secondary">Projects</h2>
        {overview?.workspaces.length === 0 && <p className="px-2 py-1 text-ink-secondary">No projects yet</p>}
        {overview?.workspaces.map((workspace) => (
          <ProjectRows
            key={workspace.id}
            workspace={workspace}
            agents={overview.agents.filter(({ workspaceId }) => workspaceId === workspace.id)}
          />
        ))}
      </nav>
      <div
        className="flex flex-none items-center gap-1 border-t border-hairline py-2 pr-2.5 pl-4"
        onFocusCapture={() => runAction(loadAccount, "load account")}
      >
        <Bot className="text-ink-secondary" />
        <Select
          label="Bot"
          placeholder="Choose a bot"
          value={bot?.id}
          options={offered.map(({ id, name }) => ({ id, label: name }))}
          onChange={(id) => runAction(() => chooseBot(id), "choose bot")}
        />
        <IconButton label="Settings" className="ml-auto" onClick={() => navigate({ screen: "settings" })}>
          <Settings />
        </IconButton>
      </div>
    </aside>
  );
}
