import { initialsOf } from "@/lib/names/initials";

/** A person without a picture. The name must stand beside it. */
export function InitialsAvatar({ label, size = 28 }: { readonly label: string; readonly size?: number }) {
  return (
    <span
      aria-hidden="true"
      className="grid flex-none select-none place-items-center rounded-full bg-raised-hover font-semibold text-ink leading-none"
      style={{ width: size, height: size, fontSize: Math.max(9, Math.round(size * 0.38)) }}
    >
      {initialsOf(label)}
    </span>
  );
}
