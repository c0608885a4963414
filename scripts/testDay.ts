/*
 * Importing this module moves the process's clock to the tests' beginning.
 */
import { clockShift, moveClock } from "./testClock";

moveClock(clockShift);
