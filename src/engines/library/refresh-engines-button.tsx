import { RefreshCw } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { showError } from "@/lib/notices/notices";
import { useStore } from "@/store";
import { Button } from "@/ui";

export function RefreshEnginesButton() {
  const { checkInstances } = useStore();
  const { isRunning, run } = useAction();
  const title = translate("engines.library.refresh");
  const refresh = () => run(() => checkInstances().catch((error) => showError(error, { title })));
  return (
    <Button icon={<RefreshCw className="size-3.5" />} busy={isRunning} onClick={refresh}>
      {isRunning ? translate("common.checking") : title}
    </Button>
  );
}
