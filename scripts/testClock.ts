/** On this day, at ten on the House's clock, every test begins. The House's opening records lie around it. */
const BEGINNING = Date.parse("2026-12-09T10:00:00+04:00");

/** How far ahead of the machine's clock that is; negative where it lies behind. */
export const clockShift = BEGINNING - Date.now();

/** Moves the clock of a page or a process; its time runs on from there. It is sent to pages as it stands. */
export function moveClock(shift: number): void {
  const machineTime = Date.now;
  const now = () => machineTime() + shift;
  globalThis.Date = new Proxy(Date, {
    construct: (date, given, made) => Reflect.construct(date, given.length ? given : [now()], made),
    apply: () => new Date().toString(),
  });
  Date.now = now;
  // It says when the page began, which is compared with times of the House.
  Object.defineProperty(performance, "timeOrigin", { value: performance.timeOrigin + shift });
}
