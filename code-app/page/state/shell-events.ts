import type { AgentTarget, BotTarget } from "@shared/code/desktop-modules";
import { ignored } from "@shared/errors/ignored";
import { ORVANE_DEEP_LINK_EVENT } from "../../links/open-link";
import { chooseBot, clearSignIns, loadAccount, signInDaemon } from "./account";
import { onConnect, openProject } from "./connection";
import { appInfo, host } from "./host";
import { navigate, pageState, runAction, updatePageState } from "./store";

/** Subscribes to the shell's events, then fetches the events that the shell has queued. */
export async function listenToShell(): Promise<void> {
  const openAgent = ({ agentId }: Pick<AgentTarget, "agentId">) => navigate({ screen: "chat", agentId });
  const openFolder = (path: string) => runAction(() => openProject(path), "open folder");
  host.on("havrel:event:open-agent", openAgent);
  host.on(`havrel:event:${ORVANE_DEEP_LINK_EVENT}`, openBot);
  host.on<{ path: string }>("havrel:event:open-project", ({ path }) => openFolder(path));
  host.on("havrel:event:pane-show", openAgent);
  // Do not open the chat: the user may have closed its window while writing to another chat here.
  host.on<{ agentId: string }>("havrel:event:pane-dock-back", (pane) =>
    updatePageState({ poppedOut: pageState().poppedOut.filter((id) => id !== pane.agentId) }),
  );
  host.on("orvane-host:signed-out", () => updatePageState({ user: undefined, bot: undefined, bots: [] }));
  host.on("orvane-host:sign-out-request", async (id) => {
    await runAction(clearSignIns, "sign out");
    await host.invoke("orvane-host:sign-out-done", id);
  });
  const signIn = () => runAction(signInDaemon, "sign in the daemon");
  onConnect(signIn);
  if (pageState().client) signIn();
  loadAccount().catch(ignored("the app may start offline; the sidebar loads it again once the user needs it"));

  const [agent, bot, folder] = await Promise.all([
    host.invoke<AgentTarget | null>("havrel:agent-navigation:ready"),
    host.invoke<BotTarget | null>("orvane:deep-link:ready"),
    host.invoke<string | null>("havrel:get-pending-open-project"),
  ]);
  if (agent) openAgent(agent);
  if (bot) openBot(bot);
  if (folder) openFolder(folder);
  await host.invoke("orvane-host:ready");
}

/**
 * Applies the app's skin now and whenever the page gets the focus, because the user changes the skin while Code is
 * hidden.
 */
export async function followSkin(): Promise<void> {
  const applySkin = async () => {
    const root = document.documentElement;
    root.dataset.skin = (await appInfo()).skin;
    await host.invoke("havrel:window:updateChrome", {
      backgroundColor: getComputedStyle(root).getPropertyValue("--color-app"),
    });
  };
  const follow = () => runAction(applySkin, "follow skin");
  window.addEventListener("focus", follow);
  await follow();
}

function openBot({ project, session }: BotTarget): void {
  if (session) navigate({ screen: "thread", project, session });
  runAction(() => chooseBot(project), "choose bot");
}
