import type { Terminal } from "@xterm/xterm";

/** Lets one finger scroll the terminal, because xterm only supports the wheel. Call it after `terminal.open`. */
export function scrollByTouch(terminal: Terminal): void {
  const screen = terminal.element?.querySelector(".xterm-screen");
  let lastY: number | undefined;
  const handleStart = ({ touches }: TouchEvent) => {
    lastY = touches.length === 1 ? touches[0]?.clientY : undefined;
  };
  const handleMove = (event: TouchEvent) => {
    const [finger] = event.touches;
    if (!screen || !finger || lastY === undefined) return;
    event.preventDefault(); // keeps the page from scrolling
    const lineHeight = screen.clientHeight / terminal.rows;
    const lines = Math.trunc((lastY - finger.clientY) / lineHeight);
    lastY -= lines * lineHeight;
    if (terminal.buffer.active.type === "normal") return terminal.scrollLines(lines);
    // A full-screen program, such as a pager, scrolls by itself. xterm sends it one key for each wheel event.
    const { clientX, clientY } = finger;
    const wheel = { deltaY: Math.sign(lines), deltaMode: WheelEvent.DOM_DELTA_LINE, clientX, clientY, bubbles: true };
    for (let line = 0; line < Math.abs(lines); line += 1) screen.dispatchEvent(new WheelEvent("wheel", wheel));
  };
  terminal.element?.addEventListener("touchstart", handleStart, { passive: true });
  terminal.element?.addEventListener("touchmove", handleMove, { passive: false });
}
