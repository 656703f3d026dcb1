import { useCallback } from "react";
import { parseBrowserCommands } from "../activity/browser-commands";
import { PORTAL_APPS, type PortalApp } from "../activity/portal-app";
import { connectorCallOf } from "../activity/tool-payload";
import { PortalBrowser } from "../browser/portal-browser";
import { PortalCode } from "../code/portal-code";
import { PortalFileManager } from "../file-manager/portal-file-manager";
import { PortalApps } from "../windows/portal-apps";
import { PortalScreen } from "../windows/portal-screen";
import { PortalTerminal, terminalUserName } from "../windows/portal-terminal";
import type { WindowPlacement } from "../windows/window-frame";
import type { WindowFit } from "./geometry";
import type { Desktop } from "./use-desktop";
import { windowControls } from "./window-controls";

/** The windows keep their order in the DOM and stack by z-index, because moving an iframe would reload it. */
export function DesktopWindows({ desktop }: { readonly desktop: Desktop }) {
  const visible = PORTAL_APPS.filter((app) => desktop.scene.visibleApps.includes(app));
  return visible.map((app) => <AppWindow key={app} app={app} desktop={desktop} />);
}

function AppWindow({ app, desktop }: { readonly app: PortalApp; readonly desktop: Desktop }) {
  const { thread, scene, state, dispatch } = desktop;
  const { current, live } = scene;
  const owner = { botId: thread.botId, threadId: thread.threadId };
  const frame: WindowPlacement = {
    app,
    z: scene.visibleApps.indexOf(app),
    active: scene.frontApp === app,
    controls: windowControls(desktop, app),
  };
  const tool = scene.latest[app]?.tool;
  const isWorkedIn = live && scene.currentApp === app;
  const onFit = useCallback((fit: WindowFit | undefined) => dispatch({ type: "fit", app, fit }), [dispatch, app]);
  const onFiles = () => dispatch({ type: "open", app: "files" });

  switch (app) {
    case "browser": {
      const actions = tool && parseBrowserCommands(tool);
      return (
        <PortalBrowser
          {...{ frame, owner, tool, onFiles, onFit }}
          live={isWorkedIn && !thread.isWaiting} // a step that waits for approval has not started
          agent={actions && { actions, url: scene.browserUrl, shot: scene.screenshot, stepId: scene.latest[app]?.id }}
          page={scene.servedPage}
          changes={fileChangeKey(desktop)}
          htmlFile={scene.htmlFile}
          known={desktop.files.map(({ path }) => path)}
          handBacks={state.handBacks}
          onBack={state.openedPage ? () => dispatch({ type: "clearOpenedPage" }) : undefined}
          onOpen={(path) => dispatch({ type: "openFile", path })}
        />
      );
    }
    case "files":
      return (
        <PortalFileManager
          {...{ frame, owner }}
          botName={thread.bot.name}
          recents={scene.recents}
          listsElsewhere={!!tool && !!connectorCallOf(tool)}
          selected={scene.selectedPath}
          zoravar={desktop.folders}
          jump={state.jump}
          onOpen={(path) => dispatch({ type: "openFile", path })}
        />
      );
    case "editor":
      return (
        <PortalCode
          {...{ frame, owner, onFiles, onFit }}
          file={scene.editorFile}
          isOpenedByUser={!!state.openedFile}
          live={live && !state.openedFile}
          busy={thread.busy}
          starting={isWorkedIn && !state.openedFile && tool?.ok === undefined}
          mode={state.editorMode}
          onMode={(mode) => dispatch({ type: "setEditorMode", mode })}
        />
      );
    case "terminal": {
      const user = terminalUserName(thread.bot.name);
      return <PortalTerminal {...{ frame, current, live, user }} steps={scene.terminalSteps} />;
    }
    case "apps":
      return <PortalApps frame={frame} tool={tool} />;
    case "screen":
      return <PortalScreen frame={frame} tool={tool} live={isWorkedIn} />;
  }
}

/**
 * A key that changes whenever the bot has finished writing or editing any file, such as the style sheet of a shown
 * page.
 */
function fileChangeKey({ scene }: Desktop): string {
  const changed = scene.recents.filter(({ verb, writing }) => !writing && (verb === "Written" || verb === "Edited"));
  return changed.map(({ stepId }) => stepId).join();
}
