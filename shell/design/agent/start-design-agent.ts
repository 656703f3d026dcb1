import type { CodeMode } from "../../code/code-mode";
import type { PageMessages } from "../../host/page-messages";
import type { DesignStore } from "../design-store";
import type { DesignMirrors } from "../mirror/design-mirrors";
import type { DesignToolServer } from "../tool-server/tool-server";
import { registerDesignAgentHandlers } from "./agent-handlers";
import { createCliTurns } from "./cli/cli-turns";
import { findClaude } from "./cli/find-claude";
import { registerDesignCodeHandlers } from "./code-handlers";
import { createDesignAgent } from "./design-agent";
import { createDaemonConnection } from "./engine/daemon-connection";
import { createDesignChats } from "./engine/design-chats";
import { createDesignEngine, type DesignEngine } from "./engine/design-engine";
import { createSignInHandover, readSignIn } from "./engine/platform-sign-in";

interface StartOptions {
  readonly page: PageMessages;
  readonly store: DesignStore;
  readonly mirrors: DesignMirrors;
  readonly tools: DesignToolServer;
  readonly code: CodeMode | undefined;
}

/** Registers the channels through which the design editor prompts agents. Stops the command-line agent on quit. */
export function startDesignAgent({ page, store, mirrors, tools, code }: StartOptions): {
  readonly stopAll: () => void;
} {
  const log = (text: string) => console.warn(text);
  const engine = code?.host.isAvailable() ? createEngine(code, tools, log) : undefined;
  const cli = createCliTurns({ findCli: findClaude });
  const agent = createDesignAgent({ resolveFolder: store.resolve, engine, cli, onRun: mirrors.start, log });
  registerDesignAgentHandlers(page, agent);
  registerDesignCodeHandlers(page, { code, engine, resolveFolder: store.resolve, mirror: mirrors.start, log });
  return agent;
}

function createEngine(code: CodeMode, tools: DesignToolServer, log: (text: string) => void): DesignEngine {
  const client = createDaemonConnection(() => code.host.engine());
  const chats = createDesignChats({ client, toolServer: tools.configFor, log });
  const signIn = createSignInHandover(() => readSignIn(code), log);
  return createDesignEngine({ client, chats, signIn, log });
}
