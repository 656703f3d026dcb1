import { Hand } from "lucide-react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { type ApiResource, useApiResource } from "@/lib/local-api/use-api-resource";
import { ToggleMenuItem } from "./toggle-menu-item";

const TITLE = "Ask before each action";

interface ComputerApprovals {
  /** Whether each action on this computer waits for the user's approval. */
  readonly ask: boolean;
  readonly projectRuleAsks: boolean;
}

export function AskBeforeActionsToggle({ botId }: { readonly botId: string }) {
  const address = `/api/bots/${encodeURIComponent(botId)}/computer-approvals`;
  const approvals = useApiResource<ComputerApprovals>(address);
  const { isRunning, error, run } = useAction({ title: TITLE });
  const ask = approvals.data?.ask;
  const toggle = () =>
    run(async () => approvals.replace(await fetchLocalApi(address, { method: "POST", json: { ask: !ask } })));
  return (
    <ToggleMenuItem
      icon={<Hand />}
      title={TITLE}
      detail={error || detailOf(approvals)}
      on={ask ?? false}
      disabled={approvals.loaded.status === "loading"}
      busy={isRunning}
      onPress={() => void (ask === undefined ? approvals.reload() : toggle())}
    />
  );
}

function detailOf({ data, error }: ApiResource<ComputerApprovals>): string {
  if (!data) return error ? `This could not be read: ${error}. Press to try again.` : "Checking…";
  if (data.projectRuleAsks) return "A project rule still asks for some actions";
  return data.ask ? "You approve each file, command and click" : "Orvane acts right away; Stop anytime";
}
