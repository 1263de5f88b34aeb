/** Whether it is worth trying: here a download that finds nobody says so by itself. */
export async function isWithinReach(_baseUrl: string): Promise<boolean> {
  return true;
}
