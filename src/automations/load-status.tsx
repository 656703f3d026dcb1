import { translate } from "@/lib/language/translate";
import { Banner, LoadingLine } from "@/ui";

export interface LoadStatusProps {
  /** The first load is in progress, and there is nothing to show yet. */
  readonly loading: boolean;
  /** The last load failed. What was loaded before stays on screen. */
  readonly error: boolean;
}

/** Says that routines are loading, or could not be loaded. */
export function LoadStatus({ loading, error }: LoadStatusProps) {
  return (
    <>
      {error && <Banner>{translate("routines.loadError")}</Banner>}
      {loading && <LoadingLine>{translate("routines.loading")}</LoadingLine>}
    </>
  );
}
