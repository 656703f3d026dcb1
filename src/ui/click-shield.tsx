/**
 * Blocks clicks on its positioned parent for half a second after it is mounted. Use it for buttons that appear by
 * themselves, because an early click was meant for what was there before. If the buttons move, change its key to block
 * clicks again. `delay` is the class of another duration.
 */
export function ClickShield({ delay = "delay-500" }: { readonly delay?: string }) {
  return (
    <span
      aria-hidden="true"
      className={`pointer-events-none absolute inset-0 transition-[pointer-events] transition-discrete duration-0 starting:pointer-events-auto ${delay}`}
    />
  );
}
