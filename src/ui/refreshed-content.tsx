import { RefreshCw } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { Banner } from "./banner";
import { Button, IconButton } from "./button";
import { EmptyPage } from "./empty-page";

export interface RefreshedContentProps {
  readonly state: "loading" | "error" | "ready";
  /** Why the last load failed. Content that was loaded earlier stays visible. */
  readonly error: string | undefined;
  readonly icon: ReactNode;
  readonly errorTitle: string;
  readonly onRetry: () => void;
  readonly onDismissError: () => void;
  /** A placeholder with the shape of the content, shown until the content has loaded. */
  readonly loading: ReactNode;
  readonly children: ReactNode;
}

/** The content of a page that is loaded when it opens and refreshed on request. */
export function RefreshedContent(props: RefreshedContentProps) {
  const { state, error, icon, errorTitle, onRetry, onDismissError, loading, children } = props;
  if (state === "loading") return loading;
  if (state === "error") {
    return (
      <EmptyPage icon={icon} title={errorTitle} text={error}>
        <Button size="large" onClick={onRetry}>
          {translate("common.tryAgain")}
        </Button>
      </EmptyPage>
    );
  }
  return (
    <>
      {error && (
        <Banner closeLabel={translate("common.dismiss")} onClose={onDismissError}>
          {translate("common.refreshFailed", { reason: error })}
        </Banner>
      )}
      {children}
    </>
  );
}

export interface RefreshButtonProps {
  readonly label: string;
  readonly busy: boolean;
  readonly disabled: boolean;
  readonly onClick: () => void;
}

/** The refresh button at the end of a page's header. */
export function RefreshButton(props: RefreshButtonProps) {
  return <IconButton size="large" icon={<RefreshCw />} hint={translate("common.refresh")} {...props} />;
}
