import { initialsOf } from "@/lib/names/initials";

/** The avatar of a user without a picture. Hidden from screen readers, so show the name beside it. */
export function InitialsAvatar({ label, size = 28 }: { readonly label: string; readonly size?: number }) {
  return (
    <span
      aria-hidden="true"
      data-initials={initialsOf(label)} // CSS-generated content, so that the initials are not part of a button's accessible name
      className="grid flex-none select-none place-items-center rounded-full bg-raised-hover font-semibold text-ink leading-none before:content-[attr(data-initials)]"
      style={{ width: size, height: size, fontSize: Math.max(9, Math.round(size * 0.38)) }}
    />
  );
}
