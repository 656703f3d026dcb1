import { arrayOrEmpty } from "@shared/design/values";
import type { BoardView } from "./board-previews";
import { DesignMirror, type MirrorOptions } from "./design-mirror";

/** Returns current previews of some boards of a design. */
export type ViewBoards = (folder: unknown, ids: unknown) => Promise<BoardView[]>;

export type DesignMirrors = ReturnType<typeof createDesignMirrors>;

/**
 * Manages the mirrors of all designs that were opened in this run. A mirror keeps running after the editor closes its
 * design.
 */
export function createDesignMirrors(options: MirrorOptions) {
  /** The mirrors by the real path of their design. */
  const mirrors = new Map<string, { readonly mirror: DesignMirror; readonly started: Promise<void> }>();

  async function mirrorOf(folder: unknown): Promise<DesignMirror> {
    const root = await options.store.resolve(folder);
    let running = mirrors.get(root);
    if (!running) {
      const mirror = new DesignMirror(root, options);
      running = { mirror, started: mirror.start() };
      mirrors.set(root, running);
      running.started.catch(() => {
        void mirror.stop();
        mirrors.delete(root); // Lets the next call retry.
      });
    }
    await running.started;
    return running.mirror;
  }

  const view: ViewBoards = async (folder, ids) => (await mirrorOf(folder)).view(arrayOrEmpty(ids));
  return {
    view,
    async start(folder: unknown): Promise<void> {
      await mirrorOf(folder);
    },
    async stopAll(): Promise<void> {
      await Promise.all([...mirrors.values()].map(({ mirror }) => mirror.stop()));
    },
  };
}
