import type { FontService } from "@shared/design/fonts/stylesheets";
import type { OffscreenBrowser } from "../host/offscreen/offscreen-browser";
import type { PageMessages } from "../host/page-messages";
import type { SecretStore } from "../secrets/secret-store";
import { captureDesignPage } from "./capture/capture-design-page";
import type { DesignStore } from "./design-store";
import { createDesignMirrors, type DesignMirrors } from "./mirror/design-mirrors";
import { MEASURE_SCRIPT } from "./mirror/measure-board";
import { createToolServer, type DesignToolServer, registerToolServerHandlers } from "./tool-server/tool-server";

interface AgentAccessOptions {
  readonly page: PageMessages;
  readonly store: DesignStore;
  readonly offscreen: OffscreenBrowser;
  readonly secrets: SecretStore;
  readonly fonts: Promise<FontService>;
}

/** Starts the services that give agents access to designs: the mirrors of their boards, and the tool server. */
export function startAgentAccess({ page, store, offscreen, secrets, fonts }: AgentAccessOptions): {
  readonly mirrors: DesignMirrors;
  readonly tools: DesignToolServer;
} {
  const mirrors = createDesignMirrors({
    store,
    fonts,
    capture: (board) => captureDesignPage(offscreen, { ...board, measureScript: MEASURE_SCRIPT }),
  });
  const tools = createToolServer({ store, view: mirrors.view, secrets });
  registerToolServerHandlers(page, tools);
  void tools.start();
  return { mirrors, tools };
}
