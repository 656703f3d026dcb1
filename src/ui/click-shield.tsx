/**
 * Covers its positioned parent for half a second after it is mounted. Place it over buttons that appear without the
 * user's doing: a click just then was meant for what was there before. Change its key when the buttons move.
 */
export function ClickShield() {
  return (
    <span
      aria-hidden="true"
      className="pointer-events-none absolute inset-0 transition-[pointer-events] transition-discrete delay-500 duration-0 starting:pointer-events-auto"
    />
  );
}
