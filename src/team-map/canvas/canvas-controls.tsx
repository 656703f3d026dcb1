import { Minus, Plus } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useObservable } from "@/lib/observable/observable";
import { IconButton, Tooltip } from "@/ui";
import { type ObservableView, type ViewControls, ZOOM_STEP } from "./use-canvas-view";

interface CanvasControlsProps {
  readonly view: ObservableView;
  readonly controls: ViewControls;
  /** Describes the result of the user's last action, or what dropping the dragged item would do. */
  readonly status: string;
}

export function CanvasControls({ view, controls, status }: CanvasControlsProps) {
  return (
    <div className="pointer-events-none absolute inset-x-5 bottom-5 flex items-end justify-between gap-4 phone:inset-x-3 phone:bottom-3">
      <div className="min-w-0 text-ink-secondary text-sm">
        <p className="w-fit max-w-full truncate rounded-sm bg-app/80 px-1.5 py-0.5 phone:hidden">
          {translate("canvas.hint")}
        </p>
        <p role="status" className="w-fit max-w-110 rounded-sm bg-app/80 px-1.5 py-0.5 text-ink empty:hidden">
          {status}
        </p>
      </div>
      <div className="pointer-events-auto flex flex-none items-center rounded-lg bg-card p-0.5 shadow-md">
        <IconButton icon={<Minus />} label={translate("canvas.zoomOut")} onClick={() => controls.zoom(1 / ZOOM_STEP)} />
        <FitButton view={view} onClick={controls.fit} />
        <IconButton icon={<Plus />} label={translate("canvas.zoomIn")} onClick={() => controls.zoom(ZOOM_STEP)} />
      </div>
    </div>
  );
}

function FitButton({ view, onClick }: { readonly view: ObservableView; readonly onClick: () => void }) {
  const { scale } = useObservable(view);
  const percentage = `${Math.round(scale * 100)}%`;
  return (
    <Tooltip text={translate("canvas.fitHint")}>
      <button
        type="button"
        data-zoom
        aria-label={translate("canvas.fit")}
        aria-description={percentage}
        className="fact h-control min-w-12 rounded-sm px-1 text-center text-ink-secondary transition-colors hover:bg-raised hover:text-ink active:bg-raised-hover"
        onClick={onClick}
      >
        {percentage}
      </button>
    </Tooltip>
  );
}
