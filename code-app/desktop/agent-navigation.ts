import type { Inbox } from "@shared/code/desktop-modules";

class PageInbox<Target> implements Inbox<Target> {
  readonly #ready = new Set<number>();
  readonly #held = new Map<number, Target>();

  loading(pageId: number): void {
    this.#ready.delete(pageId);
  }

  ready(pageId: number): Target | null {
    const target = this.#held.get(pageId) ?? null;
    this.#held.delete(pageId);
    this.#ready.add(pageId);
    return target;
  }

  isReady(pageId: number): boolean {
    return this.#ready.has(pageId);
  }

  remove(pageId: number): void {
    this.#ready.delete(pageId);
    this.#held.delete(pageId);
  }

  deliverOrQueue(pageId: number, target: Target): Target | null {
    if (this.isReady(pageId)) return target;
    this.#held.set(pageId, target);
    return null;
  }
}

export { PageInbox as AgentNavigationInbox, PageInbox as DeepLinkInbox };
