import { Bot } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useDispatch } from "@/store";
import { Button } from "@/ui";

export interface CreateFirstBotProps {
  readonly hint: string;
  /** Called when the button has opened the dialog that creates a bot. */
  readonly onCreate: () => void;
}

export function CreateFirstBot({ hint, onCreate }: CreateFirstBotProps) {
  const dispatch = useDispatch();
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
      <Button
        size="large"
        icon={<Bot />}
        onClick={() => {
          dispatch({ type: "toggleNewBot", open: true });
          onCreate();
        }}
      >
        {translate("routines.event.createBot")}
      </Button>
      <p className="text-ink-secondary text-sm">{hint}</p>
    </div>
  );
}
