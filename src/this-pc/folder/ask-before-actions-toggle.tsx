import { Hand } from "lucide-react";
import type { Loaded } from "@/lib/loading/loaded";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { ToggleMenuItem } from "./toggle-menu-item";

const TITLE = "Ask before each action";

interface ComputerApprovals {
  /** Whether each action on this computer waits for the user's approval. */
  readonly ask: boolean;
  readonly projectRuleAsks: boolean;
}

export function AskBeforeActionsToggle({ botId }: { readonly botId: string }) {
  const address = `/api/bots/${encodeURIComponent(botId)}/computer-approvals`;
  const { loaded, reload, replace } = useApiResource<ComputerApprovals>(address);
  const { isRunning, error, run } = useAction({ title: TITLE });
  const { value } = loaded;
  const toggle = () =>
    run(async () => replace(await fetchLocalApi(address, { method: "POST", json: { ask: !value?.ask } })));
  return (
    <ToggleMenuItem
      icon={<Hand />}
      title={TITLE}
      detail={error || detailOf(loaded)}
      on={value?.ask ?? false}
      disabled={!value && loaded.status === "loading"}
      busy={isRunning}
      onPress={() => void (value ? toggle() : reload())}
    />
  );
}

function detailOf(loaded: Loaded<ComputerApprovals>): string {
  if (loaded.value?.projectRuleAsks) return "A project rule still asks for some actions";
  if (loaded.value) {
    return loaded.value.ask ? "You approve each file, command and click" : "Orvane acts right away; Stop anytime";
  }
  return loaded.status === "failed" ? `Not known: ${loaded.reason} Choose to try again.` : "Loading…";
}
