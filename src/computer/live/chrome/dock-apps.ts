import { CodeXml, Compass, Folder, LayoutGrid, type LucideIcon, Monitor, Terminal } from "lucide-react";
import type { PortalApp } from "../activity/portal-app";

interface DockApp {
  readonly label: string;
  readonly Icon: LucideIcon;
  /** The tile's CSS background. */
  readonly tile: string;
}

export const DOCK_APPS: Readonly<Record<PortalApp, DockApp>> = {
  files: { label: "File Manager", Icon: Folder, tile: "var(--portal-tile-files)" },
  browser: { label: "Browser", Icon: Compass, tile: "var(--portal-tile-browser)" },
  editor: { label: "Code", Icon: CodeXml, tile: "var(--portal-tile-editor)" },
  terminal: { label: "Terminal", Icon: Terminal, tile: "var(--portal-tile-terminal)" },
  apps: { label: "Apps", Icon: LayoutGrid, tile: "var(--portal-tile-apps)" },
  screen: { label: "Screen", Icon: Monitor, tile: "var(--portal-tile-screen)" },
};
