import type { DesktopBridge, NativeViewPlace, ViewerState } from "@shared/bridge";
import { DrawnScreen } from "./drawn-screen";

/** The operating systems that the bridge can report. */
export const HOSTS = {
  macos: { platform: "darwin", label: "macOS", session: "aqua" },
  windows: { platform: "win32", label: "Windows", session: "console" },
  xorg: { platform: "linux", label: "Linux", session: "x11" },
  wayland: { platform: "linux", label: "Linux", session: "wayland" },
} as const;

export type HostName = keyof typeof HOSTS;

class Signal<Payload> {
  readonly #listeners = new Set<(payload: Payload) => void>();
  readonly subscribe = (listener: (payload: Payload) => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  emit(payload: Payload): void {
    for (const listener of this.#listeners) listener(payload);
  }
}

/**
 * Simulates desktop shell features that the real shell does not support yet: this computer's screen, local control, a
 * phone, and native views, which are drawn as boxes over the page.
 */
export class ScriptedDesktop {
  /** All calls of the bridge, as "member arguments", oldest first. */
  readonly calls: string[] = [];
  /** The error messages with which calls are rejected, by bridge member. */
  readonly failures = new Map<string, string>();
  /** Whether the system allows the app to capture the screen. */
  showsScreen = true;
  phones: { serial: string; model: string; state: string }[] = [];
  readonly phoneScreen = new DrawnScreen("Phone", 540, 1200);
  readonly #screen = new DrawnScreen("This computer", 1280, 800);
  #host: HostName = "xorg";
  #isLocalEnabled = false;
  readonly #capabilities = new Signal<unknown>();
  readonly #viewer = new Signal<ViewerState>();
  readonly #workspace = new Signal<unknown>();
  readonly #views = new Map<string, HTMLElement>();
  #shownViewer: HTMLElement | undefined;

  installBridge(members: Partial<DesktopBridge> = {}): void {
    globalThis.vyr = { ...this.#bridge(), ...members };
  }

  setHost(host: HostName): void {
    this.#host = host;
    this.#announce();
  }

  closeViewer(): void {
    const contextId = this.#shownViewer?.dataset.view;
    this.#shownViewer?.remove();
    this.#shownViewer = undefined;
    if (contextId) this.#viewer.emit({ open: false, contextId });
  }

  #announce(): void {
    this.#capabilities.emit(this.#viewerState());
  }

  #viewerState(): object {
    const host = HOSTS[this.#host];
    const isLinux = host.platform === "linux";
    const isBlocked = this.#host === "wayland";
    const isReady = this.#isLocalEnabled && !isBlocked;
    return {
      host: { ...host, packaged: false },
      windowChrome: "native",
      screenPreview: { available: isLinux, interaction: isBlocked ? "portal-picker" : "picker" },
      dictation: { available: false, engine: "none", onDevice: false },
      localComputer: {
        available: isReady,
        support: "supported",
        enabled: this.#isLocalEnabled,
        status: isReady ? "ready" : "stopped",
        ...(isBlocked && { reasonCode: "linux-wayland-seat-safety-blocked" }),
        driverSource: "bundled",
        driverPath: "/opt/orvane/driver",
        driverVersion: "0.19.3",
      },
    };
  }

  /** Records a call. Rejects if a failure is set for this member. */
  async #recordCall(member: string, ...parameters: readonly unknown[]): Promise<void> {
    this.calls.push([member, ...parameters.map((each) => JSON.stringify(each))].join(" "));
    const failure = this.failures.get(member);
    if (failure !== undefined) throw new Error(failure);
  }

  #bridge(): DesktopBridge {
    const setLocal = (member: string, isEnabled: boolean) => async () => {
      await this.#recordCall(member);
      this.#isLocalEnabled = isEnabled;
      this.#announce();
    };
    return {
      platform: HOSTS[this.#host].platform,
      getCapabilities: async () => this.#viewerState(),
      onCapabilitiesChanged: this.#capabilities.subscribe,
      permOpenSettings: async (pane) => {
        await this.#recordCall("permOpenSettings", pane);
        return true;
      },
      screenFrame: async () => {
        await this.#recordCall("screenFrame");
        return this.showsScreen ? this.#screen.dataUrl() : null;
      },
      beginScreenPreviewIntent: () => true,
      localControl: {
        status: async () => ({ status: this.#isLocalEnabled ? "ready" : "stopped" }),
        enable: setLocal("enable", true),
        disable: setLocal("disable", false),
        retry: setLocal("retry", true),
      },
      androidDevice: {
        status: async () => ({ available: true, devices: this.phones }),
        frame: async () => {
          await this.#recordCall("frame");
          return { dataUrl: this.phoneScreen.dataUrl() };
        },
        input: async (serial, event) => {
          await this.#recordCall("input", serial, event);
          this.#drawPhoneInput(event as Readonly<Record<string, unknown>>);
        },
      },
      zoravarViewer: {
        open: async (address, title, contextId) => {
          await this.#recordCall("viewer.open", address, title, contextId);
          this.#showViewer(title, contextId);
          return true;
        },
        close: async () => this.closeViewer(),
        currentState: async () => ({
          open: this.#shownViewer !== undefined,
          contextId: this.#shownViewer?.dataset.view,
        }),
        onState: this.#viewer.subscribe,
      },
      zoravarWorkspace: {
        open: async ({ title, ...place }) => {
          await this.#recordCall("workspace.open", place.contextId);
          const view = drawBox(title, place.contextId);
          view.dataset.nativeView = "";
          this.#views.get(place.contextId)?.remove();
          this.#views.set(place.contextId, view);
          this.#placeView({ ...place, visible: true });
          return { contextId: place.contextId, open: true, status: "ready", interactive: false };
        },
        layout: async (places) => {
          for (const place of places) this.#placeView(place);
        },
        setInteractive: async (contextId) => {
          await this.#recordCall("setInteractive", contextId);
          for (const [id, view] of this.#views) view.toggleAttribute("data-interactive", id === contextId);
        },
        close: async (contextId) => {
          await this.#recordCall("workspace.close", contextId ?? null);
          for (const [id, view] of [...this.#views]) {
            if (contextId !== undefined && id !== contextId) continue;
            view.remove();
            this.#views.delete(id);
          }
        },
        onState: this.#workspace.subscribe,
      },
    };
  }

  #placeView({ contextId, bounds, visible }: NativeViewPlace & { readonly visible: boolean }): void {
    const view = this.#views.get(contextId);
    if (!view) return;
    const { x, y, width, height } = bounds;
    Object.assign(view.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
    view.hidden = !visible;
    view.style.display = visible ? "grid" : "none";
  }

  #showViewer(title: string, contextId: string): void {
    this.#shownViewer?.remove();
    const window = drawBox(title, contextId);
    Object.assign(window.style, { inset: "20% 20%", boxShadow: "0 18px 48px rgb(0 0 0 / 0.5)" });
    const close = document.createElement("button");
    close.textContent = "Close the desktop window";
    close.addEventListener("click", () => this.closeViewer());
    window.append(close);
    this.#shownViewer = window;
    this.#viewer.emit({ open: true, contextId });
  }

  #drawPhoneInput(event: Readonly<Record<string, unknown>>): void {
    const { width, height } = this.phoneScreen;
    const mark = (x: unknown, y: unknown, label: string) =>
      this.phoneScreen.addMark(Number(x) * width, Number(y) * height, label);
    if (event.type === "tap") mark(event.x, event.y, "tap");
    if (event.type === "text") this.phoneScreen.appendText(String(event.text));
    if (event.type === "key") this.phoneScreen.appendText(`[${event.key}]`);
    if (event.type !== "swipe") return;
    mark(event.fromX, event.fromY, "from");
    mark(event.toX, event.toY, "to");
  }
}

/** Draws a box over the page in place of a native view. */
function drawBox(title: string, view: string): HTMLElement {
  const box = document.createElement("div");
  box.dataset.view = view;
  box.textContent = title;
  Object.assign(box.style, {
    position: "fixed",
    display: "grid",
    placeContent: "center",
    gap: "12px",
    background: "#2f5f7a",
    color: "#fff",
  });
  document.body.append(box);
  return box;
}
