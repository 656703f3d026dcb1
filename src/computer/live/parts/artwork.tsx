import { useId } from "react";

/** A blue folder with a sheet in it. */
export function FileManagerArt({ size }: { readonly size: number | string }) {
  const gradient = useId();
  return (
    <svg viewBox="0 0 100 100" width={size} height={size} aria-hidden="true">
      <linearGradient id={gradient} x2="0" y2="1">
        <stop stopColor="var(--portal-folder-light)" />
        <stop offset="1" stopColor="var(--portal-folder)" />
      </linearGradient>
      <path d="M6 22a8 8 0 0 1 8-8h22l9 9h41a8 8 0 0 1 8 8v45H6z" fill="var(--portal-folder-dark)" />
      <g transform="rotate(-4 50 50)">
        <rect x="17" y="27" width="66" height="44" rx="3" fill="white" />
        <path d="M25 33h36M25 38h48" stroke="var(--portal-folder-light)" strokeWidth="2" strokeLinecap="round" />
      </g>
      <rect x="6" y="42" width="88" height="44" rx="8" fill={`url(#${gradient})`} />
      <path d="M14 43.5h72" stroke="white" strokeOpacity="0.6" strokeWidth="1.5" strokeLinecap="round" />
      <rect x="36" y="75" width="28" height="4" rx="2" fill="var(--portal-folder-dark)" />
    </svg>
  );
}

/** An arrow in the text colour. Its tip is at the top-left corner of the nearest positioned ancestor. */
export function PointerArrow() {
  return (
    <svg viewBox="0 0 24 24" aria-hidden="true" className="absolute -top-0.5 -left-0.5 size-7 max-w-none">
      <path d="M2 2l7.5 20 3.5-9 9-3.5z" fill="currentColor" stroke="white" strokeWidth="1.7" strokeLinejoin="round" />
    </svg>
  );
}

/** A ring around the top-left corner of the nearest positioned ancestor. */
export function Ripple({ once = false }: { readonly once?: boolean }) {
  const motion = once ? "portal-click" : "portal-ripple";
  return <span className={`${motion} absolute -top-6 -left-6 size-12 rounded-full border-3 border-current`} />;
}
