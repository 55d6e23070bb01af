// Runs before `npm start` and `npm test`: installs the packages when they are not those of the lock file.
import {spawn} from 'node:child_process';
import {readFileSync} from 'node:fs';

function packages(lockFile) {
  try {
    return JSON.parse(readFileSync(new URL(`../${lockFile}`, import.meta.url), 'utf8')).packages;
  } catch {
    return {};
  }
}

const wanted = packages('package-lock.json');
const installed = packages('node_modules/.package-lock.json');
const stale = Object.keys(wanted).some(
  path => path && !wanted[path].optional && wanted[path].version !== installed[path]?.version,
);
if (stale) install();

/** After Ctrl-C npm would tidy up behind the prompt for half a minute, and take away what the next install writes. */
function install() {
  const npm = spawn('npm', ['ci'], {stdio: 'inherit', shell: process.platform === 'win32'});
  let stoppedBy;
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.once(signal, () => {
      stoppedBy = signal;
      npm.kill('SIGKILL');
    });
  }
  npm.on('exit', code => {
    if (stoppedBy) process.kill(process.pid, stoppedBy);
    process.exitCode = code ?? 1;
  });
}
