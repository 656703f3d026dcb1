/**
 * The signed-in user's initials, more muted than `InitialsAvatar`. Hidden from screen readers, so show the name beside
 * it.
 */
export function InitialsBadge({ initials, size = 32 }: { readonly initials: string; readonly size?: number }) {
  return (
    <span
      aria-hidden="true"
      data-initials={initials} // CSS-generated content, so that the initials are not part of a button's accessible name
      className="grid flex-none select-none place-items-center rounded-full bg-raised font-medium text-ink-secondary leading-none before:content-[attr(data-initials)]"
      style={{ width: size, height: size, fontSize: size * 0.38 }}
    />
  );
}
