import type { PageMessages } from "../../host/page-messages";
import type { DesignAgent } from "./design-agent";

/** Registers the channels through which the design editor prompts its agent. */
export function registerDesignAgentHandlers(page: PageMessages, agent: DesignAgent): void {
  page.handle("design:agents", agent.agents);
  page.handle("design:prompt", (input) => {
    const send = page.sender();
    return agent.prompt(input, (event) => send("design:agent", event));
  });
  page.handle("design:stop", agent.stop);
  page.handle("design:permission", agent.respond);
  page.handle("design:history", agent.history);
}
