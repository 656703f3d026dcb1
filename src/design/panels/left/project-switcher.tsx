import { ignored } from "@shared/errors/ignored";
import { ChevronsUpDown } from "lucide-react";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { useAction } from "@/lib/local-api/use-action";
import { profileDisplayName, profileInitials } from "@/lib/names/profile-name";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { CreditsPill } from "@/sidebar";
import { useAppStore } from "@/store";
import { InitialsBadge, MenuItem, MenuSection, MenuSeparator, PopoverMenu, usePopover } from "@/ui";
import { type AgentChat, useAgentChat, useAgentState } from "../../agent/chat/agent-chat";

/** A menu to select the bot whose connections and credits the design agents use. */
export function ProjectSwitcher() {
  const chat = useAgentChat();
  const profile = useAppStore(({ config }) => config?.profile);
  const bots = useAppStore((state) => state.bots);
  const project = useAgentState((state) => state.project);
  const { isRunning: isSwitching, error, run } = useAction({ key: "switch design project", title: NOT_SWITCHED });
  const menu = usePopover();
  if (!profile) return null;

  function pickBot(bot: Bot) {
    menu.close();
    if (chat.bridge.selectProject && bot.id !== project?.id) void run(() => selectProject(chat, bot));
  }
  const shown = bots.filter(({ hidden }) => !hidden);
  return (
    <div className="relative">
      {error && (
        <p
          role="alert"
          className="wrap-anywhere px-2 pb-1 text-danger text-sm"
        >{`${NOT_SWITCHED}. ${bridgeErrorText(error)}`}</p>
      )}
      <button
        type="button"
        title="The Orvane project Design's agents run in: its connections and credits"
        className="flex w-full items-center gap-2.5 rounded-md px-2 py-1.5 text-start transition-colors hover:bg-raised aria-expanded:bg-raised"
        {...menu.trigger}
      >
        <InitialsBadge initials={profileInitials(profile)} size={28} />
        <span className="min-w-0 flex-1">
          <span className="block truncate pr-14 font-medium">{profileDisplayName(profile)}</span>
          <span className="block truncate text-ink-secondary text-xs">
            {isSwitching ? "Switching project…" : project?.name || "Pick an Orvane project"}
          </span>
        </span>
        <ChevronsUpDown className="size-3 text-ink-tertiary" />
      </button>
      {/* A sibling laid over the trigger: a button must not contain another control. */}
      <span className="absolute top-1 right-8">
        <CreditsPill />
      </span>
      <PopoverMenu label="Orvane project" side="top" width={260} {...menu.popover}>
        <MenuSection title="Orvane project">
          {shown.length === 0 && <p className="px-2 py-1.5 text-ink-secondary">No projects yet.</p>}
          {shown.map((bot) => (
            <MenuItem
              key={bot.id}
              compact
              role="menuitemradio"
              icon={<BotAvatar bot={bot} size={20} animated={false} />}
              title={bot.name}
              selected={bot.id === project?.id}
              disabled={isSwitching}
              onClick={() => pickBot(bot)}
            />
          ))}
        </MenuSection>
        <MenuSeparator />
        <p className="px-2 py-1.5 text-ink-secondary text-sm">
          Design's agents use this project's connections and credits. Code switches to it too.
        </p>
      </PopoverMenu>
    </div>
  );
}

const NOT_SWITCHED = "The project was not switched";
const MAX_ASKS = 20;
const ASK_SPACING_MS = 500;

/** Selects a bot and waits until code mode has switched to it. Rejects if this takes too long. */
async function selectProject({ agent, bridge }: AgentChat, { id, name }: Bot): Promise<void> {
  const isTaken = await bridge.selectProject?.(id);
  for (let asks = 0; isTaken && asks < MAX_ASKS; asks++) {
    const project = await bridge.project?.().catch(ignored("the next iteration requests it again", null));
    if (project?.id === id) {
      agent.set({ project });
      return;
    }
    await new Promise((resolve) => setTimeout(resolve, ASK_SPACING_MS));
  }
  throw new Error(`Orvane Code did not switch to ${name}. Try again.`);
}
