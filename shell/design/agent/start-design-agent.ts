import type { CodeMode } from "../../code/code-mode";
import type { PageMessages } from "../../host/page-messages";
import type { DesignStore } from "../design-store";
import type { DesignMirrors } from "../mirror/design-mirrors";
import type { DesignToolServer } from "../tool-server/tool-server";
import { registerDesignAgentHandlers } from "./agent-handlers";
import { registerDesignCodeHandlers } from "./code-handlers";
import { createDesignAgent } from "./design-agent";

interface StartOptions {
  readonly page: PageMessages;
  readonly store: DesignStore;
  readonly mirrors: DesignMirrors;
  readonly tools: DesignToolServer;
  readonly code: CodeMode | undefined;
}

/** Starts what lets the design editor prompt an agent. */
export function startDesignAgent({ page, store, mirrors, code }: StartOptions): void {
  const agent = createDesignAgent({ resolveFolder: store.resolve, engine: undefined, onRun: mirrors.start });
  registerDesignAgentHandlers(page, agent);
  registerDesignCodeHandlers(page, code);
}
