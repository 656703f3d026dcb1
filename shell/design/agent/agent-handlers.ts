import type { PageMessages } from "../../host/page-messages";
import type { DesignAgent } from "./design-agent";

export function registerDesignAgentHandlers(page: PageMessages, agent: DesignAgent): void {
  page.handle("design:agents", agent.agents);
  // Send events to whichever page is loaded: after a reload, the new page continues to show the turn.
  page.handle("design:prompt", (input) => agent.prompt(input, (event) => page.send("design:agent", event)));
  page.handle("design:last-turn", agent.lastTurn);
  page.handle("design:turn-seen", agent.turnSeen);
  page.handle("design:stop", agent.stop);
  page.handle("design:permission", agent.respond);
  page.handle("design:history", agent.history);
}
