/** The work's result, or that of `giveUp` when the time runs out first. The work itself goes on. */
export async function withDeadline<Result, Substitute>(
  work: Promise<Result>,
  milliseconds: number,
  giveUp: () => Substitute,
): Promise<Result | Substitute> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const deadline = new Promise<Substitute>(resolve => {
    timer = setTimeout(() => resolve(giveUp()), milliseconds);
  });
  try {
    return await Promise.race([work, deadline]);
  } finally {
    clearTimeout(timer);
  }
}
