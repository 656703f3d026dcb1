import type { ReactNode } from "react";

/** A gallery section. `name` lists the components in it by their exported names. */
export function Specimen({ name, children }: { readonly name: string; readonly children: ReactNode }) {
  return (
    <section aria-label={name} className="mb-10 grid min-w-0 break-inside-avoid grid-cols-1 justify-items-start gap-3">
      <h2 className="font-mono text-ink-secondary text-sm">{name}</h2>
      {children}
    </section>
  );
}

/** Lays out the states of one component side by side. */
export function States({ children }: { readonly children: ReactNode }) {
  return <div className="flex max-w-full flex-wrap items-center gap-2">{children}</div>;
}
