import type { ReactNode } from "react";

/** One or more primitives under their names in the code. */
export function Specimen({ name, children }: { readonly name: string; readonly children: ReactNode }) {
  return (
    <section aria-label={name} className="mb-10 grid min-w-0 break-inside-avoid grid-cols-1 justify-items-start gap-3">
      <h2 className="font-mono text-ink-secondary text-sm">{name}</h2>
      {children}
    </section>
  );
}

/** States of one primitive, side by side. */
export function States({ children }: { readonly children: ReactNode }) {
  return <div className="flex max-w-full flex-wrap items-center gap-2">{children}</div>;
}
