import type { NativeViewPlace } from "@shared/bridge";
import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { localVmReadiness, type VmReadiness } from "./vm-readiness";

const STATUS_EVERY_MS = 30_000;
/** How long to wait for the placeholder's layout where no frames are drawn. */
const LAYOUT_WAIT_MS = 100;

const viewStateSchema = z.object({
  contextId: z.string(),
  open: z.boolean().catch(false),
  /** "ready", "error" or "closed"; anything else means that it is still connecting. */
  status: z.string().catch("connecting"),
});

type ViewBounds = NativeViewPlace["bounds"];
type ViewState = Omit<z.infer<typeof viewStateSchema>, "contextId">;

interface NativeViewState {
  readonly readiness?: VmReadiness;
  readonly view: ViewState;
  readonly error: string;
}

const CLOSED: NativeViewState = { view: { open: false, status: "closed" }, error: "" };

interface NativeViewOptions {
  readonly viewId: string;
  readonly bot: Pick<Bot, "id" | "name"> | undefined;
  /** Whether the page covers the view. */
  readonly obscured: boolean;
  readonly placeholder: RefObject<HTMLElement | null>;
}

/** The native view with the live desktop of a bot's Local VM, which the shell draws over the placeholder. */
export function useNativeView({ viewId, bot, obscured, placeholder }: NativeViewOptions) {
  const [state, setState] = useState(CLOSED);
  const [retries, setRetries] = useState(0);
  /** Opens and closes of the same view must not overtake each other. */
  const operations = useRef(Promise.resolve());
  const botId = bot?.id;
  const name = bot?.name;
  const isOpen = state.view.open;
  const change = useCallback(
    (changes: Partial<NativeViewState>) => setState((current) => ({ ...current, ...changes })),
    [],
  );
  const isObscured = useEffectEvent(() => obscured);

  const refresh = useCallback(
    async (signal?: AbortSignal): Promise<VmReadiness | undefined> => {
      if (!botId) return undefined;
      const answer = await fetchLocalApi(`/api/bots/${encodeURIComponent(botId)}/local-computer`, { signal });
      if (signal?.aborted) return undefined;
      const readiness = localVmReadiness(answer);
      change({ readiness });
      return readiness;
    },
    [botId, change],
  );

  const open = useEffectEvent(async (signal: AbortSignal): Promise<void> => {
    const workspace = desktopBridge()?.zoravarWorkspace;
    await workspace?.close(viewId).catch(() => {});
    if (signal.aborted || !botId) return;
    if (!workspace) return change({ error: "The two-desktop workspace requires the Orvane Zoravar desktop app." });
    try {
      const url = (await refresh(signal))?.viewerUrl;
      if (!url || signal.aborted) return;
      await nextLayout();
      if (signal.aborted) return;
      const bounds = boundsOf(placeholder.current);
      if (!bounds) {
        return change({ error: "The viewer area is not laid out yet. Retry after resizing the window." });
      }
      const answer = await workspace.open({ contextId: viewId, url, title: `${name}'s Local VM`, bounds });
      if (signal.aborted) return void (await workspace.close(viewId).catch(() => {}));
      const view = viewStateSchema.parse(answer);
      change({ view });
      await workspace.layout([{ contextId: viewId, bounds, visible: view.open && !isObscured() }]);
    } catch {
      if (!signal.aborted) change({ error: "Orvane Zoravar could not connect this Local VM viewer." });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another bot, name or attempt opens the view anew
  useEffect(() => {
    setState(CLOSED);
    const run = new AbortController();
    const enqueue = (operation: () => Promise<unknown> | undefined) => {
      operations.current = operations.current.then(operation).then(
        () => {},
        () => {},
      );
    };
    enqueue(() => open(run.signal));
    return () => {
      run.abort();
      enqueue(() => desktopBridge()?.zoravarWorkspace?.close(viewId));
    };
  }, [botId, name, viewId, retries]);

  useEffect(() => {
    if (!botId) return undefined;
    const update = () => void refresh().catch(() => {}); // The last status stays.
    const timer = setInterval(update, STATUS_EVERY_MS);
    const unsubscribe = desktopBridge()?.zoravarWorkspace?.onState((answer) => {
      const view = viewStateSchema.safeParse(answer).data;
      if (view?.contextId !== viewId) return;
      change({ view });
      if (view.status === "error" || view.status === "closed") update();
    });
    return () => {
      clearInterval(timer);
      unsubscribe?.();
    };
  }, [botId, viewId, refresh, change]);

  useEffect(() => {
    if (!isOpen) return undefined;
    return followBounds(placeholder.current, (bounds) => {
      desktopBridge()
        ?.zoravarWorkspace?.layout([{ contextId: viewId, bounds, visible: !obscured }])
        .catch(() => change({ error: "Orvane Zoravar could not position this Local VM viewer." }));
    });
  }, [isOpen, obscured, viewId, placeholder, change]);

  return { ...state, retry: () => setRetries((count) => count + 1) };
}

/** Calls `onBounds` in the next frame and after each resize. Returns the function that stops it. */
function followBounds(element: HTMLElement | null, onBounds: (bounds: ViewBounds) => void): () => void {
  const update = () => {
    const bounds = boundsOf(element);
    if (bounds) onBounds(bounds);
  };
  const frame = requestAnimationFrame(update);
  const observer = new ResizeObserver(update);
  if (element) observer.observe(element);
  window.addEventListener("resize", update);
  return () => {
    cancelAnimationFrame(frame);
    observer.disconnect();
    window.removeEventListener("resize", update);
  };
}

/** The element's place in whole pixels; undefined while it has none. */
function boundsOf(element: HTMLElement | null): ViewBounds | undefined {
  if (!element) return undefined;
  const { x, y, width, height } = element.getBoundingClientRect();
  if (width < 1 || height < 1) return undefined;
  return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
}

function nextLayout(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => resolve());
    setTimeout(resolve, LAYOUT_WAIT_MS);
  });
}
