import { copyText } from "@/lib/clipboard/copy-text";
import { showPanelView } from "@/lib/computer/panel-view";
import type { PortalApp } from "../activity/portal-app";
import { stepCommandLine } from "../activity/tool-payload";
import { uncapitalized } from "../activity/wording";
import type { EditorMode, FilePlace } from "../desktop/desktop-state";
import { openTouchedFile } from "../desktop/open-file";
import type { Desktop } from "../desktop/use-desktop";
import { DOCK_APPS } from "./dock-apps";

export const MENU_TITLES = ["File", "Edit", "View", "Go", "Window", "Help"] as const;

export type MenuName = "Orvane" | (typeof MENU_TITLES)[number];

export interface PortalMenuItem {
  readonly label: string;
  /** The key combination to display. It is not bound to the item. */
  readonly hint?: string;
  /** If missing, the item is disabled. */
  readonly act?: () => void;
  readonly separatorAfter?: boolean;
}

const ABOUT = "This is my computer. Everything you see here is something I really did this turn.";

export function menuItems(menu: MenuName, desktop: Desktop, say: (text: string) => void): PortalMenuItem[] {
  const { thread, scene, state, dispatch, close } = desktop;
  const { name } = thread.bot;
  const { frontApp, visibleApps, editorFile } = scene;
  const path = editorFile?.path ?? state.openedPage;
  const open = (app: PortalApp) => () => dispatch({ type: "open", app });
  const goTo = (place: FilePlace) => () => dispatch({ type: "jump", jump: { place } });
  const handBack = scene.takenOver ? () => dispatch({ type: "handBack" }) : undefined;
  const showFileAs = (mode: EditorMode) => () => {
    dispatch({ type: "setEditorMode", mode });
    dispatch({ type: "open", app: "editor" });
  };

  switch (menu) {
    case "Orvane":
      return [
        { label: `About ${name}'s computer`, act: () => say(ABOUT), separatorAfter: true },
        { label: `Hand back to ${name}`, act: handBack },
        { label: "Close All Windows", act: frontApp && (() => visibleApps.forEach(close)) },
      ];
    case "File":
      return [
        { label: "New File Manager Window", hint: "⌘N", act: open("files") },
        { label: "Open in Workspace", act: path ? () => void openTouchedFile(path) : undefined, separatorAfter: true },
        { label: "Close Window", hint: "⌘W", act: frontApp && (() => close(frontApp)) },
      ];
    case "Edit": {
      const command = scene.latest.terminal?.tool;
      return [
        { label: "Copy File Path", act: path ? () => copyText(path) : undefined },
        { label: "Copy Last Command", act: command && (() => copyText(stepCommandLine(command))) },
      ];
    }
    case "View":
      return [
        {
          label: frontApp === state.maximized ? "Exit Full Screen" : "Enter Full Screen",
          hint: "⌃⌘F",
          act: frontApp && (() => dispatch({ type: "toggleMaximized", app: frontApp })),
        },
        { label: "Code", act: editorFile && showFileAs("code") },
        { label: "Preview", act: editorFile && showFileAs("preview") },
      ];
    case "Go":
      return [
        { label: "Recents", act: goTo("recents") },
        { label: "Workspace", act: goTo("workspace"), separatorAfter: true },
        { label: "Browser", act: open("browser") },
        { label: "Terminal", act: open("terminal"), separatorAfter: true },
        { label: "Real Screen", act: () => showPanelView("computer") },
        { label: "Real Browser", act: () => showPanelView("browser") },
      ];
    case "Window":
      return [
        {
          label: "Minimize",
          hint: "⌘M",
          act: frontApp && (() => dispatch({ type: "startMinimizing", app: frontApp })),
        },
        { label: "Bring All to Front", act: () => dispatch({ type: "clearFocus" }), separatorAfter: !!frontApp },
        ...visibleApps.map((app) => ({ label: (app === frontApp ? "✓ " : "") + DOCK_APPS[app].label, act: open(app) })),
      ];
    case "Help":
      return [
        { label: `What is ${name} doing?`, act: () => say(describeActivity(desktop)) },
        { label: "Hand the computer back", act: handBack },
      ];
  }
}

function describeActivity({ scene: { live, current, activity } }: Desktop): string {
  if (live) return `I'm ${uncapitalized(activity) || "working"}. Watch the window I'm on!`;
  if (current) return `Here's what I did last: ${activity || "my work"}. Click a step below to replay it.`;
  return "I'm resting. Ask me something and you'll see me work here.";
}
