import type { Menu, MenuItem } from "../host/menu-bar/menu";
import { appMenu, editMenu, fileMenu, type MenuActions, viewMenu, windowMenu } from "./app-menu";

export interface SavedServer {
  readonly id: string;
  readonly name: string;
  readonly origin: string;
}

export interface ServerActions {
  readonly switchTo: (id: string) => void;
  readonly addFromClipboard: () => void;
  readonly connectHostedWorkspace: () => void;
  readonly forget: (id: string) => void;
  readonly signInWithOrganization: () => void;
}

interface Options {
  readonly platform: string;
  readonly title: string;
}

/** Builds the menus of an app that can switch between servers. `activeId` is "local" or the id of a saved server. */
export function buildApplicationMenu(
  servers: readonly SavedServer[],
  activeId: string,
  actions: MenuActions & ServerActions,
  { platform, title }: Options,
): readonly Menu[] {
  const isMac = platform === "darwin";
  const active = servers.find(({ id }) => id === activeId);
  const choices: MenuItem[] = [
    { label: "Local (this computer)", isChosen: !active, click: () => actions.switchTo("local") },
    ...servers.map(({ id, name, origin }) => ({
      label: `${name} — ${new URL(origin).host}`,
      isChosen: id === activeId,
      click: () => actions.switchTo(id),
    })),
  ];
  return [
    ...(isMac ? [appMenu(actions, title)] : []),
    fileMenu(actions, isMac),
    editMenu(actions),
    {
      label: "Server",
      items: [
        ...choices,
        "separator",
        { id: "organization-sign-in", label: "Sign in with organisation…", click: actions.signInWithOrganization },
        { label: "Connect hosted workspace…", click: actions.connectHostedWorkspace },
        { label: "Add Server from Copied Pairing Link…", click: actions.addFromClipboard },
        {
          label: active ? `Forget “${active.name}”` : "Forget Server",
          isEnabled: active !== undefined,
          click: () => active && actions.forget(active.id),
        },
      ],
    },
    viewMenu(actions, isMac),
    windowMenu(actions),
  ];
}
