import { ArrowLeft, ArrowRight } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";
import { useNavSteps } from "./use-nav-steps";

/** Back and forward buttons for recently opened conversations. */
export function ThreadHistoryButtons() {
  const { canGoBack, canGoForward, step } = useNavSteps();
  return (
    <div className="flex flex-none @max-sm:hidden">
      <IconButton
        icon={<ArrowLeft />}
        label={translate("chat.nav.back")}
        hint={translate("chat.nav.backTitle")}
        disabled={!canGoBack}
        onClick={() => step(-1)}
      />
      <IconButton
        icon={<ArrowRight />}
        label={translate("chat.nav.forward")}
        hint={translate("chat.nav.forwardTitle")}
        disabled={!canGoForward}
        onClick={() => step(1)}
      />
    </div>
  );
}
