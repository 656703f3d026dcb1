import { translate } from "@/lib/language/translate";
import { Banner, Spinner } from "@/ui";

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
      {loading && (
        <p role="status" className="flex items-center gap-2 text-ink-secondary">
          <Spinner />
          {translate("routines.loading")}
        </p>
      )}
    </>
  );
}
