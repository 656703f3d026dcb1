import { type RefObject, useEffect, useEffectEvent } from "react";
import { type Desktop, stepIdToSelect } from "./use-desktop";

const HAS_OWN_ARROW_KEYS =
  "input, textarea, select, video, audio, [contenteditable], [role=menu], [role=dialog], [role=grid], [data-own-arrow-keys]";

/**
 * Lets the left and right arrow keys select the turn's previous and next step, anywhere in the app, while `portal` is
 * visible.
 */
export function useStepKeys(portal: RefObject<HTMLElement | null>, { thread, scene, dispatch }: Desktop): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, target } = event;
    if (key !== "ArrowLeft" && key !== "ArrowRight") return;
    if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
    if (target instanceof Element && target.closest(HAS_OWN_ARROW_KEYS)) return;
    if (!scene.current || !portal.current?.checkVisibility({ visibilityProperty: true })) return;
    if (key === "ArrowRight" && scene.following) return; // there is no next step, and a file that the user reads stays
    const index = Math.max(0, scene.upTo.length - 1 + (key === "ArrowLeft" ? -1 : 1));
    dispatch({ type: "select", stepId: stepIdToSelect(thread.steps, index) });
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener("keydown", listener);
    return () => window.removeEventListener("keydown", listener);
  }, []);
}
