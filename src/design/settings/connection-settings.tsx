import { useEffect, useState } from "react";
import { ImageServiceCard } from "@/connectors";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { isDeepEqual } from "@/lib/records/structural-sharing";
import { LoadedView } from "@/ui";
import { useDesignSession } from "../session-context";

const PROJECT_POLL_MS = 1_000;

interface Project {
  readonly id: string;
  readonly name: string;
}

/** Connects the image service to the bot that the design agents run as. */
export default function ConnectionSettings() {
  const project = useProject();
  return (
    <>
      <p className="text-ink-secondary">
        Design's agents make pictures with Quarnel, on your own Quarnel account. Connect it to the Orvane project Design
        runs in{project?.name && ` (${project.name})`} with your Quarnel API key.
      </p>
      <div className="mt-4">
        {project === undefined && <Loading />}
        {project === null && (
          <p>Pick a Orvane project first (the corner of the left panel), then connect Quarnel here.</p>
        )}
        {project && <ImageService key={project.id} project={project} />}
      </div>
    </>
  );
}

/** Undefined while loading, null if none is chosen. It is asked for again because a switch takes a few seconds. */
function useProject(): Project | null | undefined {
  const { bridge } = useDesignSession();
  const [project, setProject] = useState<Project | null>();
  useEffect(() => {
    const update = async () => {
      const known = (await bridge.project?.().catch(() => null)) ?? null;
      setProject((current) => (isDeepEqual(current, known) ? current : known));
    };
    return pollWhileVisible(() => void update(), PROJECT_POLL_MS, { immediately: true });
  }, [bridge]);
  return project;
}

function ImageService({ project: { id, name } }: { readonly project: Project }) {
  const service = useApiResource<{ readonly available?: boolean }>(`/api/quarnel?botId=${encodeURIComponent(id)}`);
  return (
    <LoadedView of={service} loading={<Loading />}>
      {({ available }) =>
        available === true ? (
          <ImageServiceCard botId={id} botName={name} compact />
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

function Loading() {
  return <p className="text-ink-secondary">Loading…</p>;
}
