import type { ComponentType, ReactNode } from "react";
import { CapabilitiesProvider } from "@/frame";
import { useLanguage } from "@/lib/language/use-language";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { AppStoreProvider } from "@/store";
import { ThreadDirectoryProvider } from "@/threads";
import { classNames } from "@/ui/class-names";
import { AppearanceControls } from "./appearance-controls";

interface ScreenPageProps {
  readonly title: string;
  /** Explains which server handles the screen's requests. */
  readonly serverNote: string;
  readonly Screen: ComponentType;
  /** Extra toolbar controls. */
  readonly children?: ReactNode;
}

/** `/gallery?screen=NAME`: a toolbar above one screen, which gets the same providers as in the signed-in app. */
export function ScreenPage({ title, serverNote, Screen, children }: ScreenPageProps) {
  const isPhone = useIsPhoneLayout();
  useLanguage();
  return (
    <div className={classNames("flex h-full flex-col", isPhone && "phone-shell")}>
      <section aria-label="Gallery controls" className="flex flex-wrap items-center gap-2 border-b bg-panel px-4 py-2">
        <div className="mr-auto min-w-0">
          <a href="/gallery" className="text-ink-secondary underline">
            Gallery
          </a>{" "}
          / <span className="font-semibold">{title}</span>
          <p className="wrap-anywhere text-ink-secondary text-xs">{serverNote}</p>
        </div>
        {children}
        <AppearanceControls />
      </section>
      <CapabilitiesProvider>
        <AppStoreProvider>
          <ThreadDirectoryProvider>
            <div className="relative flex min-h-0 flex-1 overflow-auto">
              <Screen />
            </div>
          </ThreadDirectoryProvider>
        </AppStoreProvider>
      </CapabilitiesProvider>
    </div>
  );
}
