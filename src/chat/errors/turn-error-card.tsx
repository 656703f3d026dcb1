import { RefreshCw } from "lucide-react";
import { Suspense, useState } from "react";
import { EngineSetupPanel } from "@/engines";
import { engineNeedsSignIn, engineUnavailable } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { dismissError, readDismissedErrors } from "@/lib/turn-errors/dismissed-errors";
import { isProviderSafetyStop, type TurnError, turnErrorSentence } from "@/lib/turn-errors/error-row";
import { Banner, Button } from "@/ui";
import { returnFocusOnUnmount } from "../column/thread-focus";

const PROVIDER_SAFETY_NOTE =
  "The provider stopped this task. Full access controls tool approvals, not provider safety checks. Review the provider’s findings in Codex if available; OpenNibbBot cannot override this block.";

export interface TurnErrorCardProps {
  readonly messageId: string;
  readonly error: TurnError;
  /** Whether this is the thread's last message. */
  readonly isLast?: boolean;
  /** Set if the turn failed because its engine was not ready. */
  readonly engine?: EngineInstance;
  readonly onRetry?: () => void;
}

/** Explains a failed turn and offers a retry. Dismissing it is persisted. */
export function TurnErrorCard({ messageId, error, isLast, engine, onRetry }: TurnErrorCardProps) {
  const [isDismissed, setDismissed] = useState(() => readDismissedErrors().includes(messageId));
  if (isDismissed) return null;
  function dismiss() {
    dismissError(messageId);
    setDismissed(true);
  }
  const { detail } = error;
  const isSafetyStop = isProviderSafetyStop(detail);
  const sentence = turnErrorSentence(error);
  const needsSetup = !isSafetyStop && engine && (engineUnavailable(engine) || engineNeedsSignIn(engine));
  return (
    <>
      <Banner
        ref={returnFocusOnUnmount}
        isPast={!isLast}
        details={sentence.includes(detail) ? undefined : detail}
        action={!isSafetyStop && !needsSetup && onRetry && <RetryButton onRetry={onRetry} />}
        closeLabel="Dismiss this error"
        onClose={dismiss}
      >
        {sentence}
        {isSafetyStop && <SafetyNote />}
      </Banner>
      {needsSetup && (
        <Suspense>
          <EngineSetupPanel instance={engine} className="mt-2" />
        </Suspense>
      )}
    </>
  );
}

function SafetyNote() {
  const { providerSafetyUrl } = APP_CONFIG;
  return (
    <span className="mt-1 block text-ink-secondary">
      {PROVIDER_SAFETY_NOTE}{" "}
      {providerSafetyUrl && (
        <a href={providerSafetyUrl} target="_blank" rel="noopener noreferrer" className="text-ink underline">
          About provider safety checks
        </a>
      )}
    </span>
  );
}

export function RetryButton({ onRetry }: { readonly onRetry: () => void }) {
  return (
    <Button ref={returnFocusOnUnmount} icon={<RefreshCw className="size-3.5" />} onClick={onRetry}>
      {translate("chat.retry")}
    </Button>
  );
}
