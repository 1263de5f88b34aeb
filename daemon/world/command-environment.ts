/** For the user's own programs: without what only the daemon and the command that started it should know. */
export function readCommandEnvironment(): NodeJS.ProcessEnv {
  const environment = { ...process.env };
  for (const name of Object.keys(environment)) if (/^(ruvak|npm)_/i.test(name)) delete environment[name];
  return environment;
}
