import type { Bot } from "@/lib/records/bot";

/** The response of `/api/team-map`. Times are in milliseconds. */
export interface TeamMapData {
  /** Bots that share a conversation. */
  readonly collaborations: readonly {
    readonly botIds: readonly [string, string];
    readonly groupId: string;
    readonly lastAt: number;
  }[];
  /** Handoffs that wait to run. */
  readonly queued: readonly { readonly sourceBotId: string; readonly targetBotId: string; readonly reason: string }[];
  readonly running: readonly { readonly sourceBotId: string; readonly targetBotId: string; readonly groupId: string }[];
}

export const EMPTY_TEAM_MAP: TeamMapData = { collaborations: [], queued: [], running: [] };

/** How two bots work together. */
export type BotEdge = { readonly sourceBotId: string; readonly targetBotId: string } & (
  | { readonly state: "running"; readonly groupId: string }
  | { readonly state: "queued"; readonly reason: string }
  | { readonly state: "connected"; readonly groupId: string; readonly lastAt: number }
);

const STATES: readonly BotEdge["state"][] = ["running", "queued", "connected"];

/**
 * Returns one edge for each pair of visible bots that work together. If there are several, a running handoff takes
 * precedence over a queued one, and both over a shared conversation.
 */
export function teamMapEdges(bots: readonly Bot[], { collaborations, queued, running }: TeamMapData): BotEdge[] {
  const visibleIds = new Set(bots.map(({ id }) => id));
  const edges = [
    ...collaborations.map(({ botIds: [sourceBotId, targetBotId], ...rest }): BotEdge => {
      return { sourceBotId, targetBotId, state: "connected", ...rest };
    }),
    ...queued.map((handoff): BotEdge => ({ ...handoff, state: "queued" })),
    ...running.map((handoff): BotEdge => ({ ...handoff, state: "running" })),
  ].filter(({ sourceBotId, targetBotId }) => visibleIds.has(sourceBotId) && visibleIds.has(targetBotId));
  const byPair = new Map(edges.map((edge) => [[edge.sourceBotId, edge.targetBotId].sort().join(":"), edge]));
  return [...byPair.values()].sort(
    (one, other) => STATES.indexOf(one.state) - STATES.indexOf(other.state) || sortTimeOf(other) - sortTimeOf(one),
  );
}

function sortTimeOf(edge: BotEdge): number {
  return (edge.state === "connected" && edge.lastAt) || 0;
}
