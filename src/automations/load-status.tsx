import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import { Banner, LoadingRows, Skeleton } from "@/ui";

export interface LoadStatusProps {
  /** Whether the first load is in progress, so that there is nothing to show yet. */
  readonly loading: boolean;
  /** Whether the last load failed. Routines from an earlier load stay on screen. */
  readonly error: boolean;
}

export function LoadStatus({ loading, error }: LoadStatusProps) {
  return (
    <>
      {error && <Banner>{translate("routines.loadError")}</Banner>}
      {loading && <LoadingRows isCard label={translate("routines.loading")} />}
    </>
  );
}

/** The error of the last load of the routines, for pages that show them in cards. */
export function RoutinesError() {
  return <LoadStatus loading={false} error={useAppStore(({ routinesLoadState }) => routinesLoadState === "error")} />;
}

/**
 * Renders its children, such as the text for an empty list, only once the routines have loaded. Shows a placeholder
 * while they load, and nothing after a failure, because `RoutinesError` reports that.
 */
export function OnceRoutinesLoaded({ children }: { readonly children: ReactNode }) {
  const loadState = useAppStore(({ routinesLoadState }) => routinesLoadState);
  if (loadState === "loading") return <Skeleton className="my-2.5 h-4 w-3/5" />;
  return loadState === "ready" && children;
}
