/** Faults wait for their turn in the order in which they were asked for. */
export class FaultQueue<Place, What> {
  private waiting: {where: Place; fault: What; times: number}[] = [];

  add(where: Place, fault: What, times = 1): void {
    this.waiting.push({where, fault, times});
  }

  take(where: Place, mayHappen: (fault: What) => boolean = () => true): What | undefined {
    const next = this.waiting.find(one => one.where === where && one.times > 0 && mayHappen(one.fault));
    if (next) next.times--;
    return next?.fault;
  }

  clear(): void {
    this.waiting = [];
  }
}
