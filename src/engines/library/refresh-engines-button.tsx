import { RefreshCw } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useStore } from "@/store";
import { Button } from "@/ui";

export function RefreshEnginesButton() {
  const { refreshInstances } = useStore();
  const { isRunning, run } = useAction();
  return (
    <Button icon={<RefreshCw className="size-3.5" />} busy={isRunning} onClick={() => void run(refreshInstances)}>
      {translate(isRunning ? "common.checking" : "engines.library.refresh")}
    </Button>
  );
}
