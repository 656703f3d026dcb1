import type { AgentEvent } from "@shared/runtime/events";
import { startTimer } from "@/orvane/sdk/abortable";
import type { HubTimers } from "@/orvane/sdk/events/hub-timers";
import { subscribeRuntimeEvents } from "@/orvane/sdk/events/subscribe";
import type { RuntimeClient } from "@/orvane/sdk/runtime/runtime-client";
import { type Benchmark, median } from "./benchmark";

const THOUSANDS = 100;
const RUNS = 15;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "event hub: the last thousand of 100,000 deltas against the first",
    limit: 1.2,
    async measure() {
      await timeDeliveries();
      const first: number[] = [];
      const last: number[] = [];
      for (let run = 0; run < RUNS; run++) {
        const times = await timeDeliveries();
        first.push(times.at(0) ?? 0);
        last.push(times.at(-1) ?? 0);
      }
      return median(last) / median(first);
    },
  },
];

/** Timers that skip short delays, so that the benchmark measures only the hub's own work. */
const timers: HubTimers = {
  now: () => performance.now(),
  start(callback, milliseconds) {
    if (milliseconds > 100) return startTimer(callback, milliseconds);
    const turn = setImmediate(callback);
    return () => clearImmediate(turn);
  },
};

/** Sends 100,000 deltas through a new hub and returns the delivery time of each thousand. */
async function timeDeliveries(): Promise<number[]> {
  const times: number[] = [];
  let received = 0;
  let onThousand = () => {};
  let onEnd = () => {};
  const ended = new Promise<void>((resolve) => {
    onEnd = resolve;
  });
  async function* stream() {
    for (let thousand = 0; thousand < THOUSANDS; thousand++) {
      const startedAt = performance.now();
      const delivered = new Promise<void>((resolve) => {
        onThousand = resolve;
      });
      for (let index = 0; index < 1000; index++) yield createDelta();
      await delivered;
      times.push(performance.now() - startedAt);
    }
    onEnd();
  }
  const client = { events: async () => ({ stream: stream() }) } as Partial<RuntimeClient> as RuntimeClient;
  const onEvent = () => {
    received += 1;
    if (received % 1000 === 0) onThousand();
  };
  const subscription = subscribeRuntimeEvents({ client, timers, onEvent });
  await ended;
  subscription.close();
  return times;
}

function createDelta(): AgentEvent {
  const place = { sessionID: "ses_1", messageID: "msg_1", partID: "prt_1" };
  return { type: "message.part.delta", properties: { ...place, field: "text", delta: "word " } };
}
