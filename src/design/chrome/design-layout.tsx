import type { ReactNode } from "react";
import { LayerSkinContext } from "@/ui/layer";
import { useDesignAppearance } from "../settings/use-design-appearance";
import { HeaderBar } from "./header-bar";

/** The layout of every screen of design mode: a header above the content. Design mode can have a skin of its own. */
export function DesignFrame({ header, children }: { readonly header: ReactNode; readonly children: ReactNode }) {
  const { skin } = useDesignAppearance();
  return (
    <LayerSkinContext value={skin}>
      <main data-skin={skin ?? undefined} className="flex h-full flex-col bg-app text-ink">
        {header}
        {children}
      </main>
    </LayerSkinContext>
  );
}

/** The layout of the screens that are shown while no design is open. */
export function DesignLayout({ children }: { readonly children: ReactNode }) {
  return (
    <DesignFrame header={<HeaderBar />}>
      <CentredContent>{children}</CentredContent>
    </DesignFrame>
  );
}

export function CentredContent({ children }: { readonly children: ReactNode }) {
  return (
    <div className="justify-center-safe flex min-h-0 flex-1 flex-col items-center gap-4 overflow-y-auto p-8">
      {children}
    </div>
  );
}

export function TitledMessage({ title, detail }: { readonly title: string; readonly detail: string }) {
  return (
    <div className="max-w-md text-center">
      <h1 className="font-semibold text-xl">{title}</h1>
      <p className="wrap-anywhere mt-1 text-balance text-ink-secondary">{detail}</p>
    </div>
  );
}
