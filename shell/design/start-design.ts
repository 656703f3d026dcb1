import { join } from "node:path";
import type { FontService } from "@shared/design/fonts/stylesheets";
import { PICTURES_ORIGIN } from "@shared/design/pictures-origin";
import { RELEASE } from "@shared/start/release";
import type { CodeMode } from "../code/code-mode";
import type { Dialogs } from "../host/dialogs/dialogs";
import { OffscreenBrowser } from "../host/offscreen/offscreen-browser";
import type { PageMessages } from "../host/page-messages";
import type { SecretStore } from "../secrets/secret-store";
import { startDesignAgent } from "./agent/start-design-agent";
import { startAgentAccess } from "./agent-access";
import { registerDesignHandlers } from "./design-handlers";
import { createDesignStore } from "./design-store";
import { registerExportHandlers } from "./export/export-handlers";
import { createDesignHistory, registerVersionHandlers } from "./versions/version-history";
import type { createLocalPictureHandler } from "./web-services/local-pictures";
import { createWebRequest } from "./web-services/web-request";
import { registerWebServiceHandlers } from "./web-services/web-service-handlers";
import { registerWebsiteHandlers } from "./website/import-website";

interface Dependencies {
  readonly page: PageMessages;
  readonly dialogs: Dialogs;
  readonly secrets: SecretStore;
  /** The platform settings, which the page receives too. */
  readonly settings: Promise<object>;
  readonly code: CodeMode | undefined;
  readonly pictures: ReturnType<typeof createLocalPictureHandler>;
  readonly appDir: string;
  readonly dataFolder: string;
  /** The path of the browser executable, which also renders boards in a headless process. */
  readonly browserProgram: string;
  /** Adds a step that quitting awaits. Steps run in reverse order. */
  readonly beforeQuit: (step: () => Promise<unknown>) => void;
}

/** Starts all shell services of design mode. */
export function startDesign(dependencies: Dependencies): void {
  const { page, dialogs, secrets, settings, code, pictures, appDir, dataFolder, beforeQuit } = dependencies;
  const store = createDesignStore({ userDataDir: dataFolder, userId: () => code?.userId });
  const offscreen = new OffscreenBrowser({
    program: dependencies.browserProgram,
    folder: join(dataFolder, "offscreen"),
    origins: { [PICTURES_ORIGIN]: pictures },
  });
  const fonts = settings.then(fontServiceOf);
  const { mirrors, tools } = startAgentAccess({ page, store, offscreen, secrets, fonts });
  const agent = startDesignAgent({ page, store, mirrors, tools, code });

  registerDesignHandlers(page, dialogs, { store, mirrors });
  const request = createWebRequest(pictures);
  registerExportHandlers(page, { ...{ dialogs, designs: store, offscreen }, request, dataFolder });
  registerVersionHandlers(page, createDesignHistory({ resolveFolder: store.resolve }));
  registerWebServiceHandlers(page, {
    ...{ dialogs, secrets, settings, code },
    request,
    checkout: RELEASE ? undefined : appDir,
  });
  registerWebsiteHandlers(page, {
    ...{ designs: store, offscreen, fonts },
    walkerFile: join(appDir, "dist/website-walker/walker.js"),
  });

  beforeQuit(() => offscreen.close());
  beforeQuit(mirrors.stopAll);
  beforeQuit(async () => agent.stopAll());
  beforeQuit(store.settled);
}

function fontServiceOf(settings: object): FontService {
  const known = new Map<string, unknown>(Object.entries(settings));
  const readAddress = (name: keyof FontService) => String(known.get(name) ?? "").replace(/\/+$/, "");
  return { fontStylesheetUrl: readAddress("fontStylesheetUrl"), fontFilesUrl: readAddress("fontFilesUrl") };
}
