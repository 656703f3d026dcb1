import { X } from "lucide-react";
import { type FocusEvent, type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { translate } from "@/lib/language/translate";
import { type AppNotice, closeNotice, NOTICE_SHOWN_MS, shownNotices } from "@/lib/notices/notices";
import { useObservable } from "@/lib/observable/observable";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { useDocumentVisible } from "@/lib/page-visibility/page-visibility";
import { errorHeadline } from "@/lib/turn-errors/error-headline";
import { Banner } from "./banner";
import { Button, IconButton } from "./button";

/** Renders the notices from `showNotice` and `showError` above everything else. Mount it once per page. */
export function NoticeHost() {
  const { notices } = useObservable(shownNotices);
  const host = useRef<HTMLDivElement>(null);
  const fullscreen = useFullscreenElement();
  // Fullscreen elements and popovers (Orvane Code is in one) cover older popovers. Opening this one again raises it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another element in full screen covers the notices again
  useEffect(() => {
    if (notices.length === 0) return undefined;
    const moveToTopLayer = () => {
      host.current?.hidePopover?.();
      host.current?.showPopover?.();
    };
    const raiseAbove = ({ target }: Event) => target !== host.current && moveToTopLayer();
    moveToTopLayer();
    document.addEventListener("toggle", raiseAbove, true); // toggle events do not bubble, so listen in the capture phase
    return () => document.removeEventListener("toggle", raiseAbove, true);
  }, [notices, fullscreen]);
  return createPortal(
    // `data-above-layers` lets a dialog's Tab key reach the notices. They appear below the header, because the bottom
    // of the window holds what the user works with: the message box, the newest message, dialog buttons, the phone's
    // sheets and keyboard.
    <div
      ref={host}
      popover="manual"
      data-above-layers=""
      className="pointer-events-none fixed inset-x-4 top-[calc(env(safe-area-inset-top)+var(--banner-height,0px)+3.75rem)] z-80 bottom-auto flex max-h-[calc(100dvh-12rem)] w-auto flex-col items-center gap-2 overflow-y-auto bg-transparent text-inherit"
    >
      {notices
        .filter(({ isError }) => isError)
        .map((notice) => (
          <ShownNotice key={notice.id} notice={notice} />
        ))}
      {/* Rendered even while empty: screen readers announce only changes within an existing live region. */}
      <div role="status" className="contents">
        {notices
          .filter(({ isError }) => !isError)
          .map((notice) => (
            <ShownNotice key={notice.id} notice={notice} />
          ))}
      </div>
    </div>,
    // While an element is fullscreen, only its descendants can be clicked. A `<video>` cannot contain the notices.
    fullscreen && !fullscreen.matches("video") ? fullscreen : document.body,
  );
}

function ShownNotice({ notice }: { readonly notice: AppNotice }) {
  const { id, title, text, isError, action, shownMs = NOTICE_SHOWN_MS } = notice;
  const [isHeld, setHeld] = useState(false);
  const isVisible = useDocumentVisible();
  const close = useEffectEvent(() => closeNotice(id));
  const leftMs = useRef(shownMs);
  useEffect(() => {
    if (isHeld || !isVisible || leftMs.current === Number.POSITIVE_INFINITY) return undefined;
    const startedAt = performance.now();
    const timer = setTimeout(() => close(), leftMs.current);
    return () => {
      clearTimeout(timer);
      leftMs.current -= performance.now() - startedAt;
    };
  }, [isHeld, isVisible]);

  const cameFrom = useRef<HTMLElement>(null);
  function takeFocus({ currentTarget, relatedTarget }: FocusEvent) {
    setHeld(true);
    if (relatedTarget instanceof HTMLElement && !currentTarget.contains(relatedTarget))
      cameFrom.current = relatedTarget;
  }
  useEffect(
    () => () => {
      if (isFocusLost()) focusFirstOf([cameFrom.current]);
    },
    [],
  );
  function closeOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape") return;
    event.stopPropagation();
    closeNotice(id);
  }
  function runAction() {
    closeNotice(id);
    action?.run();
  }

  const headline = isError ? errorHeadline(text) : undefined;
  const content = (
    <>
      {title && <p className="font-medium">{title}</p>}
      {headline ?? text}
    </>
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the handlers suspend the timer, and Escape closes the notice
    <div
      className="pointer-events-auto max-w-full flex-none rounded-lg bg-card shadow-md transition-[opacity,translate] duration-fold starting:-translate-y-2 starting:opacity-0"
      onPointerEnter={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onFocus={takeFocus}
      onBlur={() => setHeld(false)}
      onKeyDown={closeOnEscape}
    >
      {isError ? (
        <div className="max-w-xl">
          <Banner
            details={headline && text}
            action={action && <Button onClick={runAction}>{action.label}</Button>}
            onClose={() => closeNotice(id)}
          >
            {content}
          </Banner>
        </div>
      ) : (
        <div className="flex min-h-11 items-center gap-2.5 py-1.5 pr-2 pl-3.5">
          <div className="wrap-anywhere min-w-0 flex-1">{content}</div>
          {action && (
            <Button variant="plain" className="flex-none text-accent-text!" onClick={runAction}>
              {action.label}
            </Button>
          )}
          <IconButton icon={<X />} label={translate("common.close")} onClick={() => closeNotice(id)} />
        </div>
      )}
    </div>
  );
}

function useFullscreenElement(): Element | null {
  const [element, setElement] = useState(() => document.fullscreenElement);
  useEffect(() => {
    const updateElement = () => setElement(document.fullscreenElement);
    document.addEventListener("fullscreenchange", updateElement);
    return () => document.removeEventListener("fullscreenchange", updateElement);
  }, []);
  return element;
}
