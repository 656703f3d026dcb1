import { ignored } from "@shared/errors/ignored";
import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { localVmReadiness, type VmReadiness } from "./vm-readiness";

const STATUS_EVERY_MS = 30_000;
/** How long to wait for the placeholder's layout if no animation frame arrives. */
const LAYOUT_WAIT_MS = 100;

const viewStateSchema = z.object({
  contextId: z.string(),
  open: z.boolean().catch(false),
  /** "ready", "error" or "closed". Any other value means that the view is still connecting. */
  status: z.string().catch("connecting"),
});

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
  /** Whether an element of the page covers the view. */
  readonly obscured: boolean;
  readonly placeholder: RefObject<HTMLElement | null>;
}

/** Opens the native view with the live desktop of a bot's Local VM. The shell displays it over the placeholder. */
export function useNativeView({ viewId, bot, obscured, placeholder }: NativeViewOptions) {
  const [state, setState] = useState(CLOSED);
  const [retries, setRetries] = useState(0);
  /** Runs the open and close requests of a view in order. */
  const operations = useRef(Promise.resolve());
  const botId = bot?.id;
  const name = bot?.name;
  const isOpen = state.view.open;
  const updateState = (changes: Partial<NativeViewState>) => setState((current) => ({ ...current, ...changes }));
  const isObscured = useEffectEvent(() => obscured);

  const refresh = useCallback(
    async (signal?: AbortSignal): Promise<VmReadiness | undefined> => {
      if (!botId) return undefined;
      const response = await fetchLocalApi(`/api/bots/${encodeURIComponent(botId)}/local-computer`, { signal });
      if (signal?.aborted) return undefined;
      const readiness = localVmReadiness(response);
      setState((current) => ({ ...current, readiness }));
      return readiness;
    },
    [botId],
  );

  const open = useEffectEvent(async (signal: AbortSignal): Promise<void> => {
    const workspace = desktopBridge()?.zoravarWorkspace;
    await workspace?.close(viewId).catch(ignored("opening the view replaces the one that is left"));
    if (signal.aborted || !botId) return;
    if (!workspace) return updateState({ error: "The two-desktop workspace requires the Orvane Zoravar desktop app." });
    try {
      const url = (await refresh(signal))?.viewerUrl;
      if (!url || signal.aborted) return;
      await waitForLayout();
      if (signal.aborted) return;
      const bounds = boundsOf(placeholder.current);
      if (!bounds) {
        return updateState({ error: "The viewer area is not laid out yet. Retry after resizing the window." });
      }
      const response = await workspace.open({ contextId: viewId, url, title: `${name}'s Local VM`, bounds });
      if (signal.aborted) {
        await workspace.close(viewId).catch(ignored("the next opening replaces the view"));
        return;
      }
      const view = viewStateSchema.parse(response);
      updateState({ view });
      await workspace.layout([{ contextId: viewId, bounds, visible: view.open && !isObscured() }]);
    } catch {
      if (!signal.aborted) updateState({ error: "Orvane Zoravar could not connect this Local VM viewer." });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another bot, name or attempt opens the view anew
  useEffect(() => {
    setState(CLOSED);
    const run = new AbortController();
    const enqueue = (operation: () => Promise<unknown> | undefined) => {
      const closed = ignored("only closing can fail, and the next opening replaces the view");
      operations.current = operations.current.then(operation).then(() => {}, closed);
    };
    enqueue(() => open(run.signal));
    return () => {
      run.abort();
      enqueue(() => desktopBridge()?.zoravarWorkspace?.close(viewId));
    };
  }, [botId, name, viewId, retries]);

  useEffect(() => {
    if (!botId) return undefined;
    const update = () => void refresh().catch(ignored("the last status stays until the next check"));
    const timer = setInterval(update, STATUS_EVERY_MS);
    const unsubscribe = desktopBridge()?.zoravarWorkspace?.onState((answer) => {
      const view = viewStateSchema.safeParse(answer).data;
      if (view?.contextId !== viewId) return;
      setState((current) => ({ ...current, view }));
      if (view.status === "error" || view.status === "closed") update();
    });
    return () => {
      clearInterval(timer);
      unsubscribe?.();
    };
  }, [botId, viewId, refresh]);

  useEffect(() => {
    if (!isOpen) return undefined;
    const updateBounds = () => {
      const bounds = boundsOf(placeholder.current);
      if (!bounds) return;
      desktopBridge()
        ?.zoravarWorkspace?.layout([{ contextId: viewId, bounds, visible: !obscured }])
        .catch(() =>
          setState((current) => ({
            ...current,
            error: "Orvane Zoravar could not position this Local VM viewer.",
          })),
        );
    };
    const frame = requestAnimationFrame(updateBounds);
    const observer = new ResizeObserver(updateBounds);
    if (placeholder.current) observer.observe(placeholder.current);
    window.addEventListener("resize", updateBounds);
    return () => {
      cancelAnimationFrame(frame);
      observer.disconnect();
      window.removeEventListener("resize", updateBounds);
    };
  }, [isOpen, obscured, viewId, placeholder]);

  return { ...state, retry: () => setRetries((count) => count + 1) };
}

/** The element's bounds in whole pixels; undefined if it is not displayed. */
function boundsOf(element: HTMLElement | null) {
  if (!element) return undefined;
  const { x, y, width, height } = element.getBoundingClientRect();
  if (width < 1 || height < 1) return undefined;
  return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
}

function waitForLayout(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => resolve());
    setTimeout(resolve, LAYOUT_WAIT_MS);
  });
}
