/** Reading the CPU time is a system call, too slow for sliced work that looks at the clock after every step. */
const SAMPLE_INTERVAL_MS = 0.2;

function readCpuMs(): number {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
}

/** A clock in milliseconds that stands still while other processes have the CPU, so a busy machine skews no figure. */
export function createCpuClock(): () => number {
  let total = 0;
  let latest = 0;
  let lastCpu = readCpuMs();
  let lastReal = performance.now();
  return () => {
    const sinceSample = performance.now() - lastReal;
    if (sinceSample < SAMPLE_INTERVAL_MS) return (latest = total + sinceSample);
    // CPU time first: the process is often descheduled during that system call.
    const cpu = readCpuMs();
    const real = performance.now();
    // Garbage collector and compiler threads can make CPU time grow faster than real time.
    total = Math.max(latest, total + Math.min(real - lastReal, cpu - lastCpu));
    lastReal = real;
    lastCpu = cpu;
    return total;
  };
}
