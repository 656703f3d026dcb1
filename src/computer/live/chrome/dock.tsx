import { useMemo, useState } from "react";
import { classNames } from "@/ui/class-names";
import { appForToolCall, PORTAL_APPS, type PortalApp } from "../activity/portal-app";
import type { Desktop } from "../desktop/use-desktop";
import { FileManagerArt } from "../parts/artwork";
import { DOCK_APPS } from "./dock-apps";

const ICON_SIZE = 50;
/** The sizes of the icons near the pointer, by their distance from the hovered one. */
const MAGNIFIED_SIZES = [72, 60];

export function Dock({ desktop: { thread, scene, dispatch } }: { readonly desktop: Desktop }) {
  const [hovered, setHovered] = useState(Number.NaN);
  const { history } = thread;
  const hasScreen = useMemo(() => history.some(({ tool }) => appForToolCall(tool) === "screen"), [history]);
  const apps = PORTAL_APPS.filter((app) => app !== "screen" || hasScreen);
  const workingApp = scene.live && !scene.takenOver ? scene.currentApp : undefined;
  return (
    <nav
      aria-label="Dock"
      className="absolute bottom-1.5 left-1/2 z-30 flex h-17 -translate-x-1/2 items-end rounded-[calc(var(--portal-radius)+8px)] bg-(--portal-dock) px-1.5 pb-2.5 inset-ring inset-ring-white/20"
      onPointerLeave={() => setHovered(Number.NaN)}
    >
      {apps.map((app, index) => {
        const size = MAGNIFIED_SIZES[Math.abs(index - hovered)] ?? ICON_SIZE;
        return (
          <button
            key={app}
            type="button"
            aria-label={`Open ${DOCK_APPS[app].label}`}
            className="group relative flex flex-col items-center rounded-xl px-1"
            onPointerEnter={() => setHovered(index)}
            onClick={() => dispatch({ type: "open", app })}
          >
            <span className="pointer-events-none absolute bottom-full mb-2 hidden whitespace-nowrap rounded-sm bg-black/80 px-2.5 py-0.5 text-white group-hover:block group-focus-visible:block">
              {DOCK_APPS[app].label}
            </span>
            <span
              className={classNames("transition-[width,height] duration-150", app === workingApp && "portal-bounce")}
              style={{ width: size, height: size }}
            >
              <AppTile app={app} className="rounded-[22%]" />
            </span>
            {scene.visibleApps.includes(app) && <span className="absolute -bottom-1.75 size-1 rounded-full bg-white" />}
          </button>
        );
      })}
      {scene.minimizedApps.length > 0 && <span className="mx-1.5 h-12.5 w-px bg-white/30" />}
      {scene.minimizedApps.map((app) => (
        <Thumbnail key={app} app={app} onRestore={() => dispatch({ type: "open", app })} />
      ))}
    </nav>
  );
}

function Thumbnail({ app, onRestore }: { readonly app: PortalApp; readonly onRestore: () => void }) {
  const { label } = DOCK_APPS[app];
  return (
    <button
      type="button"
      aria-label={`Restore ${label}`}
      title={`${label} — click to bring it back`}
      className="portal-pop mx-1 mb-0.5 flex h-11.5 w-14 flex-col overflow-clip rounded-sm bg-(--portal-bar-dark)"
      onClick={onRestore}
    >
      <span className="flex gap-0.5 p-1 *:size-1 *:rounded-full">
        <span className="bg-(--portal-light-close)" />
        <span className="bg-(--portal-light-minimize)" />
        <span className="bg-(--portal-light-zoom)" />
      </span>
      <AppTile app={app} className="min-h-0" />
    </button>
  );
}

function AppTile({ app, className }: { readonly app: PortalApp; readonly className: string }) {
  const { Icon, tile } = DOCK_APPS[app];
  return (
    <span className={`flex size-full items-center justify-center text-white ${className}`} style={{ background: tile }}>
      {app === "files" ? <FileManagerArt size="86%" /> : <Icon className="size-1/2" />}
    </span>
  );
}
