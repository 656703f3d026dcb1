import { reasonOf } from "@shared/errors/reason";
import { Hand } from "lucide-react";
import { useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useDispatch } from "@/store";
import { ToggleMenuItem } from "./toggle-menu-item";

interface ComputerApprovals {
  /** Whether each action on this computer waits for the user's approval. */
  readonly ask: boolean;
  readonly projectRuleAsks: boolean;
}

export function AskBeforeActionsToggle({ botId }: { readonly botId: string }) {
  const dispatch = useDispatch();
  const [approvals, setApprovals] = useState<ComputerApprovals>();
  const [isSaving, setSaving] = useState(false);
  const address = `/api/bots/${encodeURIComponent(botId)}/computer-approvals`;
  useEffect(() => {
    let isShown = true;
    fetchLocalApi<ComputerApprovals>(address).then(
      (loaded) => isShown && setApprovals(loaded),
      (error: unknown) => console.warn("[orvane computer] the approval policy could not be read:", reasonOf(error)),
    );
    return () => {
      isShown = false;
    };
  }, [address]);

  async function toggle() {
    setSaving(true);
    try {
      setApprovals(await fetchLocalApi(address, { method: "POST", json: { ask: !approvals?.ask } }));
    } catch (error) {
      dispatch({ type: "error", message: reasonOf(error) });
    }
    setSaving(false);
  }
  return (
    <ToggleMenuItem
      icon={<Hand />}
      title="Ask before each action"
      detail={detailOf(approvals)}
      on={approvals?.ask ?? false}
      disabled={!approvals}
      busy={isSaving}
      onPress={() => void toggle()}
    />
  );
}

function detailOf(approvals: ComputerApprovals | undefined): string {
  if (approvals?.projectRuleAsks) return "A project rule still asks for some actions";
  return approvals?.ask ? "You approve each file, command and click" : "Orvane acts right away; Stop anytime";
}
