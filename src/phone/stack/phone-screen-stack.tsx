import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useSyncExternalStore,
} from "react";
import { emptyComposerField } from "@/lib/drafts/focus-composer";
import { hasTouchKeyboard } from "@/lib/keyboard/send-key";
import { backHandlerCount, runBackHandler, subscribeToBackHandlers } from "@/lib/overlays/back-handlers";
import { focusFirstOf, isFocusLost, isShown } from "@/lib/overlays/focus";
import { PHONE_TABS, type PhoneTab } from "@/lib/phone/phone-nav";
import { classNames } from "@/ui/class-names";
import { followEdgeSwipes } from "./edge-swipe";
import { followScreenHistory, type ScreenHistory } from "./screen-history";

export interface PhoneScreenStackProps {
  readonly screen: PhoneTab;
  readonly onScreenChange: (screen: PhoneTab) => void;
  readonly screens: Readonly<Record<PhoneTab, ReactNode>>;
  /** The screens that are skipped when going back. */
  readonly skipped: readonly PhoneTab[];
}

/**
 * The state of the screen behind the current one: its shift to the left, as a fraction of its width, and its opacity.
 */
const BEHIND = { shift: 0.28, opacity: 0.6 };

/**
 * The maximum number of frames to wait before moving the focus to a new screen. While the screen slides in, it is
 * hidden for some frames, and a hidden element cannot take the focus.
 */
const MAX_HIDDEN_FRAMES = 30;

/** Stops the browser from panning horizontally, also in scrolling areas, so that swipes receive these movements. */
const VERTICAL_PANS_ONLY = "[touch-action:pan-y_pinch-zoom] [&_.overflow-y-auto]:[touch-action:pan-y_pinch-zoom]";

const CurrentScreenContext = createContext(true);

/** Whether the screen around the component is the visible one. */
export function useIsCurrentScreen(): boolean {
  return useContext(CurrentScreenContext);
}

/** Shows one of the phone's screens. The others wait beside it and keep their state. */
export function PhoneScreenStack({ screen, onScreenChange, screens, skipped }: PhoneScreenStackProps) {
  const order = PHONE_TABS.filter((tab) => tab === screen || !skipped.includes(tab));
  const depth = order.indexOf(screen);
  const previous = order[depth - 1];
  const stack = useRef<HTMLDivElement>(null);
  const layers = useRef<Partial<Record<PhoneTab, HTMLElement | null>>>({});

  const history = useRef<ScreenHistory>(undefined);
  const goTo = useEffectEvent((entryDepth: number) => {
    // Going back in the browser also closes an open overlay first, as the phone's back button does.
    if (!runBackHandler()) onScreenChange(order[entryDepth] ?? screen);
  });
  // Layout effects, because a step back right after a screen has appeared must already find its history entry.
  useLayoutEffect(() => {
    history.current = followScreenHistory((entryDepth) => goTo(entryDepth));
    return history.current.stop;
  }, []);
  // Without an entry for each open overlay, going back on the home screen would leave the app.
  const overlays = useSyncExternalStore(subscribeToBackHandlers, backHandlerCount);
  useLayoutEffect(() => history.current?.show(depth + overlays), [depth, overlays]);

  const focused = useRef<Partial<Record<PhoneTab, HTMLElement>>>({});
  const findFocusTarget = useEffectEvent(() => {
    const last = focused.current[screen];
    const hasHardwareKeyboard = !hasTouchKeyboard();
    const target = hasHardwareKeyboard || !last?.matches("input, textarea") ? last : undefined;
    const field = hasHardwareKeyboard && screen === "chat" ? emptyComposerField() : undefined;
    return field ?? (target?.isConnected ? target : layers.current[screen]);
  });
  // Move the focus to the new screen, because the previous one is now inert. A narrow desktop window also has this
  // layout, and its user may use the keyboard.
  useEffect(() => {
    let framesLeft = MAX_HIDDEN_FRAMES;
    let frame = requestAnimationFrame(function focusWhenShown() {
      if (!isFocusLost() && !document.activeElement?.closest("[inert]")) return;
      const target = findFocusTarget();
      framesLeft -= 1;
      if (target && !isShown(target) && framesLeft > 0) frame = requestAnimationFrame(focusWhenShown);
      else focusFirstOf([target, layers.current[screen]]);
    });
    return () => cancelAnimationFrame(frame);
  }, [screen]);

  // Move the layers directly: rendering on each move would take longer the more content the screens have.
  const dragScreen = useEffectEvent((distance: number | undefined) => {
    const [current, behind] = [layers.current[screen], previous && layers.current[previous]];
    const share = (distance ?? 0) / Math.max(1, window.innerWidth);
    const isDragged = distance !== undefined;
    Object.assign(current?.style ?? {}, {
      transition: isDragged ? "none" : "",
      translate: isDragged ? `${distance}px` : "",
    });
    Object.assign(behind?.style ?? {}, {
      transition: isDragged ? "none" : "",
      translate: isDragged ? `${-100 * BEHIND.shift * (1 - share)}%` : "",
      opacity: isDragged ? String(BEHIND.opacity + (1 - BEHIND.opacity) * share) : "",
      visibility: isDragged ? "visible" : "",
    });
  });
  const isBackPossible = useEffectEvent(() => previous !== undefined);
  const goBack = useEffectEvent(() => previous && onScreenChange(previous));
  useEffect(() => {
    if (!stack.current) return undefined;
    return followEdgeSwipes(stack.current, {
      isEnabled: () => isBackPossible(),
      onMove: (distance) => dragScreen(distance),
      onBack: () => void goBack(),
    });
  }, []);

  return (
    <div
      ref={stack}
      // While a screen slides in, a touch at the left edge hits the stack itself. Without this, the browser would pan.
      className={classNames("relative min-h-0 flex-1 overflow-clip", screen !== "home" && VERTICAL_PANS_ONLY)}
    >
      {PHONE_TABS.map((tab) => {
        const isCurrent = tab === screen;
        const isBehind = order.includes(tab) && order.indexOf(tab) < depth;
        return (
          // biome-ignore lint/a11y/noStaticElementInteractions: only remembers which element has the focus
          <div
            key={tab}
            ref={(layer) => {
              layers.current[tab] = layer;
            }}
            data-phone-screen={isCurrent ? "current" : isBehind ? "behind" : "ahead"}
            inert={!isCurrent}
            tabIndex={-1}
            onFocus={({ target }) => {
              focused.current[tab] = target;
            }}
            className={classNames(
              // `contain-layout` keeps a bot's panels, which have a fixed position, off the system's status bar.
              "absolute inset-0 flex bg-app outline-none transition-[translate,opacity,visibility] duration-sheet contain-layout",
              tab !== "home" && VERTICAL_PANS_ONLY,
              isCurrent && depth > 0 && "shadow-[-12px_0_32px_-12px_rgb(0_0_0/0.35)]",
              !isCurrent && "invisible",
              !isCurrent && (isBehind ? "-translate-x-[28%] opacity-60" : "translate-x-full"),
            )}
          >
            <CurrentScreenContext value={isCurrent}>{screens[tab]}</CurrentScreenContext>
          </div>
        );
      })}
    </div>
  );
}
