import { Suspense, useCallback, useEffect } from "react";
import { ImageServiceCard } from "@/connectors";
import { type Loading, useLoading } from "@/lib/loading/use-loading";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { LoadedView } from "@/ui";
import { useDesignSession } from "../session-context";

const PROJECT_POLL_MS = 1_000;

interface Project {
  readonly id: string;
  readonly name: string;
}

/** The settings to connect the image service to the bot whose connections the design agents use. */
export default function ConnectionSettings() {
  const project = useProject();
  const name = project.loaded.value?.name;
  return (
    <>
      <p className="text-ink-secondary">
        Design's agents make pictures with Quarnel, on your own Quarnel account. Connect it to the Orvane project Design
        runs in{name && ` (${name})`} with your Quarnel API key.
      </p>
      <div className="mt-4">
        <LoadedView of={project} loading={<LoadingText />}>
          {(current) =>
            current ? (
              <ImageService key={current.id} project={current} />
            ) : (
              <p>Pick an Orvane project first (the corner of the left panel), then connect Quarnel here.</p>
            )
          }
        </LoadedView>
      </div>
    </>
  );
}

/** Loads the selected bot; null if there is none. It polls, because switching takes a few seconds. */
function useProject(): Loading<Project | null> {
  const { bridge } = useDesignSession();
  const project = useLoading<Project | null>(
    useCallback(async () => (await bridge.project?.()) ?? null, [bridge]),
    { isEnabled: false },
  );
  const { reload } = project;
  useEffect(() => pollWhileVisible(reload, PROJECT_POLL_MS, { immediately: true }), [reload]);
  return project;
}

function ImageService({ project: { id, name } }: { readonly project: Project }) {
  const service = useApiResource<{ readonly available?: boolean }>(`/api/quarnel?botId=${encodeURIComponent(id)}`);
  return (
    <LoadedView of={service} loading={<LoadingText />}>
      {({ available }) =>
        available ? (
          <Suspense fallback={<LoadingText />}>
            <ImageServiceCard botId={id} botName={name} compact />
          </Suspense>
        ) : (
          <p>
            Quarnel can't be connected to this project from here yet. Open the project in Orvane and connect it from
            Plugins.
          </p>
        )
      }
    </LoadedView>
  );
}

function LoadingText() {
  return <p className="text-ink-secondary">Loading…</p>;
}
