import { type Agent, CHAT_BUSY, DESIGN_LABEL, type Overview } from "@shared/code/daemon-protocol";
import type { CodeNews } from "@shared/code/news";
import { ignored } from "@shared/errors/ignored";
import type { DaemonClient } from "../../client/daemon-client";
import { dismissFailure, notifyMainApp, pageState, updatePageState } from "./store";

/** Stores the latest projects and chats. Notifies the user of changes in chats that are not visible. */
export function updateOverview(overview: Overview, client: DaemonClient): void {
  const before = new Map(pageState().overview?.agents.map((agent) => [agent.id, agent]));
  updatePageState({ overview });
  const waiting = new Set(overview.agents.filter(isWaiting).map(({ id }) => id));
  for (const agent of before.values())
    if (isWaiting(agent) && !waiting.has(agent.id)) notifyMainApp({ ...newsOf(agent), body: "" });
  for (const agent of overview.agents) {
    const last = before.get(agent.id);
    if (!last) continue;
    const hasEnded = last.status === "running" && agent.status === "idle";
    if (hasEnded) dismissFailure(`send ${agent.id}`, CHAT_BUSY);
    // Skip the design editor's chats, because the editor reports them itself.
    if (agent.labels[DESIGN_LABEL] || !isReportedHere(agent) || isWatched(agent)) continue;
    const [request] = agent.pendingPermissions;
    if (request && request.id !== last.pendingPermissions[0]?.id)
      reportNews(agent, async () => `Waits: ${request.title}`);
    if (hasEnded) reportNews(agent, () => describeEnd(agent, client));
  }
}

function isWaiting({ pendingPermissions }: Agent): boolean {
  return pendingPermissions.length > 0;
}

/** Whether this window reports changes of the chat. A chat that is open in a pop-out is reported there. */
function isReportedHere(agent: Agent): boolean {
  const { isPopOut, poppedOut } = pageState();
  return isPopOut ? isOpen(agent) : !poppedOut.includes(agent.id);
}

function isWatched(agent: Agent): boolean {
  return document.hasFocus() && isOpen(agent);
}

function isOpen({ id }: Agent): boolean {
  const { route } = pageState();
  return route.screen === "chat" && route.agentId === id;
}

/** Describes how the last turn ended. Resolves to undefined if the user stopped it or the next one has started. */
async function describeEnd({ id }: Agent, client: DaemonClient): Promise<string | undefined> {
  const { status, error, isStopped, lastMessage } = await client.waitForFinish(id, 0);
  if (status === "error") return `Failed: ${error}`;
  return status === "idle" && !isStopped ? lastMessage || "Done" : undefined;
}

function reportNews(agent: Agent, describe: () => Promise<string | undefined>): void {
  const sendNews = async () => {
    const body = await describe();
    if (body) notifyMainApp({ ...newsOf(agent), body });
  };
  sendNews().catch(ignored("the list of chats and the chat itself show it too"));
}

function newsOf({ id, title }: Agent): Pick<CodeNews, "link" | "title"> {
  return { link: `orvane-ide://h/${pageState().serverId}/agent/${id}`, title };
}
