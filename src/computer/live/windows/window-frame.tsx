import type { CSSProperties, ReactNode, SyntheticEvent } from "react";
import { classNames } from "@/ui/class-names";
import type { PortalApp } from "../activity/portal-app";
import { DOCK_APPS } from "../chrome/dock-apps";
import { MENU_BAR_HEIGHT, rectStyle } from "../desktop/geometry";
import type { WindowControls } from "../desktop/window-controls";

/** The props that the desktop passes to the frame of every window. */
export interface WindowPlacement {
  readonly app: PortalApp;
  /** The stack index, 0 at the bottom. */
  readonly z: number;
  /** Whether this is the front window. */
  readonly active: boolean;
  readonly controls: WindowControls;
}

interface WindowFrameProps extends WindowPlacement {
  readonly title?: string;
  /** Controls in the title bar. */
  readonly bar?: ReactNode;
  /** Makes the title bar taller. */
  readonly toolbar?: boolean;
  readonly dark?: boolean;
  readonly children: ReactNode;
}

const RESIZE_HANDLES = [
  { x: 0, y: -1, place: "inset-x-3 top-0 h-1.25 cursor-ns-resize" },
  { x: 0, y: 1, place: "inset-x-3 bottom-0 h-1.5 cursor-ns-resize" },
  { x: -1, y: 0, place: "inset-y-3 left-0 w-1.5 cursor-ew-resize" },
  { x: 1, y: 0, place: "inset-y-3 right-0 w-1.5 cursor-ew-resize" },
  { x: -1, y: -1, place: "top-0 left-0 size-3 cursor-nwse-resize" },
  { x: 1, y: -1, place: "top-0 right-0 size-3 cursor-nesw-resize" },
  { x: -1, y: 1, place: "bottom-0 left-0 size-3.5 cursor-nesw-resize" },
  { x: 1, y: 1, place: "right-0 bottom-0 size-3.5 cursor-nwse-resize" },
];

export function WindowFrame(props: WindowFrameProps) {
  const { app, z, active, controls, title, bar, toolbar = false, dark = true, children } = props;
  const { rect, maximized, leaving } = controls;
  const style: CSSProperties = {
    ...rectStyle(rect),
    ...(maximized && { top: MENU_BAR_HEIGHT, height: `calc(100% - ${MENU_BAR_HEIGHT}px)` }),
    ...(leaving && { "--dock-dx": `${leaving.dx}px`, "--dock-dy": `${leaving.dy}px` }),
    zIndex: 10 + z,
  };
  return (
    <section
      aria-label={`${DOCK_APPS[app].label} window`}
      data-skin={dark ? "graphite" : "linen"}
      data-active={active || undefined}
      data-leaving={leaving && ""}
      className={classNames(
        "portal-window absolute flex flex-col overflow-clip text-ink shadow-(--portal-shadow) contain-strict",
        dark ? "bg-(--portal-window)" : "bg-white",
        !maximized && "rounded-(--portal-radius)",
      )}
      style={style}
      onPointerDownCapture={controls.onFocus}
      onKeyUpCapture={({ key }) => key === "Tab" && controls.onFocus()}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the Zoom button does the same as the double-click */}
      <div
        data-title-bar
        className={classNames(
          "relative z-1 flex flex-none touch-none select-none items-center gap-2 border-b px-3.5",
          toolbar ? "h-13" : "h-7",
          dark ? "border-black/50 bg-(--portal-bar-dark)" : "bg-(--portal-bar-light)",
        )}
        onPointerDown={(press) => !maximized && !isOnControl(press) && controls.onDragStart(press)}
        onDoubleClick={(event) => !isOnControl(event) && controls.onToggleMax()}
      >
        <TrafficLights active={active} controls={controls} />
        {bar}
        {title && (
          <p
            className={classNames(
              "pointer-events-none absolute inset-x-28 truncate text-center font-semibold",
              !active && "opacity-55",
            )}
          >
            {title}
          </p>
        )}
      </div>
      <div className="relative isolate min-h-0 flex-1">{children}</div>
      {!maximized &&
        RESIZE_HANDLES.map(({ x, y, place }) => (
          <div
            key={place}
            data-resize={`${x},${y}`}
            className={`absolute z-2 touch-none ${place}`}
            onPointerDown={controls.onResizeStart({ x, y })}
          />
        ))}
    </section>
  );
}

function TrafficLights({ active, controls }: Pick<WindowPlacement, "active" | "controls">) {
  const zoomLabel = controls.maximized ? "Exit Full Screen" : "Zoom";
  const lights = [
    { name: "close", label: "Close", act: controls.onClose, mark: "M1.5 1.5l5 5m0-5-5 5" },
    { name: "minimize", label: "Minimize", act: controls.onMinimize, mark: "M1 4h6" },
    { name: "zoom", label: zoomLabel, act: controls.onToggleMax, mark: "M2 2h2L2 4zM6 6H4l2-2z" },
  ];
  return (
    <div className="group mr-2 flex flex-none gap-2">
      {lights.map(({ name, label, act, mark }) => {
        const color = `--portal-light-${active ? name : "inactive"}`;
        return (
          <button
            key={name}
            type="button"
            aria-label={label}
            title={label}
            className="grid size-3 place-items-center rounded-full border"
            style={{ background: `var(${color})`, borderColor: `var(${color}-rim)` }}
            onClick={act}
          >
            <svg viewBox="0 0 8 8" aria-hidden="true" className="size-2 opacity-0 group-hover:opacity-60">
              <path d={mark} stroke="black" strokeWidth="1.2" />
            </svg>
          </button>
        );
      })}
    </div>
  );
}

function isOnControl({ target }: SyntheticEvent): boolean {
  return target instanceof Element && target.closest("button, input") !== null;
}
