import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import type { Loading } from "@/lib/loading/use-loading";
import { errorHeadline } from "@/lib/turn-errors/error-headline";
import { Banner } from "./banner";
import { Button } from "./button";
import { LoadingRows } from "./loading-shape";

export interface LoadedViewProps<Value> {
  readonly of: Pick<Loading<Value>, "loaded" | "reload">;
  /** Rendered until the first value or failure. A text becomes the accessible label of a list placeholder. */
  readonly loading: ReactNode;
  /** Rendered in place of `children` if the value is an empty list. */
  readonly empty?: ReactNode;
  readonly children: (value: Value) => ReactNode;
}

/**
 * Renders the value of `useLoading`. A failed load shows its reason and "Try again", above the last value if there is
 * one, so that it never looks like an empty list.
 */
export function LoadedView<Value>({ of: { loaded, reload }, loading, empty, children }: LoadedViewProps<Value>) {
  const failure = loaded.status === "failed" && <LoadError reason={loaded.reason} onRetry={reload} />;
  if (loaded.status !== "loaded" && loaded.value === undefined) {
    if (failure) return failure;
    return typeof loading === "string" ? <LoadingRows label={loading} /> : loading;
  }
  const value = loaded.value as Value; // `undefined` is a value too, once the status is "loaded"
  const isEmpty = Array.isArray(value) && value.length === 0 && empty !== undefined;
  return (
    <>
      {failure}
      {isEmpty ? empty : children(value)}
    </>
  );
}

interface LoadErrorProps {
  readonly reason: string;
  readonly onRetry: () => void;
}

/** Shows why a load failed, with a button to retry it. */
export function LoadError({ reason, onRetry }: LoadErrorProps) {
  const headline = errorHeadline(reason);
  return (
    <Banner details={headline && reason} action={<Button onClick={onRetry}>{translate("common.tryAgain")}</Button>}>
      {headline ?? reason}
    </Banner>
  );
}
