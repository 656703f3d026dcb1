import { Check } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { SKINS, type SkinId, setAppSkin, useAppSkin } from "@/lib/skins/skins";

export function SkinPicker() {
  const chosen = useAppSkin();
  return (
    <div className="-mx-1.5 grid grid-cols-2 gap-1 sm:grid-cols-4">
      {SKINS.map(({ id, name }) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === chosen}
          className="flex min-w-0 flex-col gap-0.5 rounded-lg p-1.5 pb-2.5 text-start transition-colors hover:bg-raised aria-pressed:inset-ring-2 aria-pressed:inset-ring-accent"
          onClick={() => setAppSkin(id)}
        >
          <SkinPreviewTile skin={id} />
          <span className="mt-1.5 flex items-center justify-between px-1 font-medium">
            {name}
            {id === chosen && <Check className="size-3.5 text-accent-text" />}
          </span>
          <span className="px-1 text-ink-secondary text-sm">{translate(`settings.skin.${id}`)}</span>
        </button>
      ))}
    </div>
  );
}

const DOT = "size-1.25 flex-none rounded-full";
const LINE = "h-0.75 rounded-full bg-ink-tertiary/60";

/** A miniature of the app in the colours of a skin. */
function SkinPreviewTile({ skin }: { readonly skin: SkinId }) {
  return (
    <span aria-hidden="true" className="block overflow-hidden rounded-sm ring ring-ink/14">
      <span data-skin={skin} className="flex h-19.5 bg-app">
        <span className="flex flex-col gap-1 border-r bg-panel p-1 pt-1.5">
          <span className={`${DOT} bg-accent`} />
          <span className={`${DOT} bg-control`} />
          <span className={`${DOT} bg-control`} />
        </span>
        <span className="flex w-1/4 flex-col gap-1.5 border-r bg-panel p-1">
          <span className="flex items-center gap-0.5 rounded-xs bg-raised p-0.5">
            <span className={`${DOT} bg-accent`} />
            <span className={`${LINE} flex-1`} />
          </span>
          <TextLines />
        </span>
        <span className="flex flex-1 flex-col gap-1 p-1.5">
          <span className="h-2.5 w-3/5 self-end rounded-xs bg-bubble-user" />
          <span className="flex w-5/6 flex-col gap-1 rounded-xs bg-card p-1.25">
            <TextLines />
          </span>
          <span className="mt-auto flex justify-end rounded-full border bg-card p-0.5">
            <span className="size-1.75 rounded-full bg-accent" />
          </span>
        </span>
      </span>
    </span>
  );
}

function TextLines() {
  return ["w-full", "w-4/5", "w-3/5"].map((width) => <span key={width} className={`${LINE} ${width}`} />);
}
