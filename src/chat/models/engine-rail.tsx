import { engineNeedsSignIn, engineUnavailable } from "@/lib/engines/engine-status";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { EngineInstanceIcon, IconButton } from "@/ui";
import { isClaudeAccount, splitEngineAccess } from "./engine-lists";
import { engineName, engineStatusLabel } from "./model-labels";

interface EngineRailProps {
  readonly engines: readonly EngineInstance[];
  readonly viewed: EngineInstance | undefined;
  /** The Claude account that opens when the rail's only Claude button is clicked. */
  readonly claudeTarget: EngineInstance | undefined;
  readonly onView: (engine: EngineInstance) => void;
}

/** The column of engine buttons beside the model list. */
export function EngineRail({ engines, viewed, claudeTarget, onView }: EngineRailProps) {
  const { cloud, local } = splitEngineAccess(engines);
  const groups = Object.entries({ Cloud: cloud, Local: local }).filter(([, members]) => members.length > 0);
  return (
    <div className="flex flex-none flex-col gap-3 overflow-y-auto border-r p-2">
      {groups.map(([caption, members]) => (
        <fieldset key={caption} className="grid justify-items-center gap-1">
          <legend className="w-full py-1 text-center text-2xs text-ink-secondary">{caption}</legend>
          {members.map((engine) => {
            const target = (isClaudeAccount(engine) && claudeTarget) || engine;
            const hasWarning = engineUnavailable(target) || engineNeedsSignIn(target) || target.snapshot.update;
            return (
              <IconButton
                key={engine.instanceId}
                size="large"
                icon={
                  <>
                    <EngineInstanceIcon instance={engine} size={18} />
                    {hasWarning && <span className="absolute top-0.5 right-0.5 size-1.5 rounded-full bg-warning" />}
                  </>
                }
                label={engineName(engine)}
                hint={`${engineName(engine)} · ${engineStatusLabel(target)}`}
                pressed={target === viewed}
                onClick={() => onView(target)}
              />
            );
          })}
        </fieldset>
      ))}
    </div>
  );
}
