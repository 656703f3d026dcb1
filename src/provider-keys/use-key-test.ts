import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Configuration } from "@/lib/records/config";

export interface KeyTestResult {
  readonly ok?: boolean;
  /** "authentication" if the provider has accepted the key itself, not only the request. */
  readonly check?: string;
  readonly models?: readonly string[];
  readonly reason?: string;
  /** The provider's HTTP status. */
  readonly status?: number;
}

export interface KeyTest {
  readonly isTesting: boolean;
  /** The result of the last test, as text for the user. Empty if there is no valid result. */
  readonly result: string;
  /** Tests a typed key without saving it, or else the saved one. */
  run(provider: string, typedKey: string): Promise<void>;
}

/**
 * Tests a provider's key. When a parameter changes, the result is discarded, even that of a test that is still running.
 */
export function useKeyTest(changes: number, config: Configuration | null): KeyTest {
  const [outcome, setOutcome] = useState({ text: "", changes, config });
  const { isRunning: isTesting, run } = useAction();
  return {
    isTesting,
    result: outcome.changes === changes && outcome.config === config ? outcome.text : "",
    run: (provider, typedKey) =>
      run(async () => {
        setOutcome({ text: "", changes, config });
        const json = { provider, ...(typedKey && { key: typedKey }) };
        const text = await fetchLocalApi<KeyTestResult>("/api/keys/test", { method: "POST", json }).then(
          (response) => `${translate(typedKey ? "keys.testDraft" : "keys.testSaved")} ${keyTestOutcome(response)}`,
          reasonOf,
        );
        setOutcome({ text, changes, config });
      }),
  };
}

function keyTestOutcome({ ok, check, models, reason, status }: KeyTestResult): string {
  if (ok) {
    if (check === "authentication") return translate("keys.testAuthenticated");
    if (!models?.length) return translate("keys.testCatalogNoModels");
    return translate("keys.testCatalog", { models: models.join(", ") });
  }
  if (reason === "rejected") return translate("keys.testRejected");
  if (reason === "unreachable") return translate("keys.testUnreachable");
  return translate("keys.testUnexpected", { status: status ?? "?" });
}
