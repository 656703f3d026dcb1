import type { AgentTarget } from "@shared/code/desktop-modules";

export function parseAgentLink(link: string): AgentTarget | null {
  const [, serverId, agentId] = /^orvane-ide:\/\/h\/([\w.~-]+)\/agent\/([\w.~-]+)\/?$/.exec(link) ?? [];
  return serverId && agentId ? { serverId, agentId } : null;
}

export function agentRoute({ serverId, agentId }: AgentTarget): string {
  return `/h/${serverId}/agent/${agentId}`;
}
