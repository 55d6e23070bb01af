// Runs before `npm start` and `npm test`: installs the packages when they are not those of the lock file.
import {execSync} from 'node:child_process';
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
if (stale) execSync('npm ci', {stdio: 'inherit'});
