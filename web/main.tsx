/** A desk has room for a panel beside the phone, which is this page once more in a frame of that name. */
const desk = matchMedia('(min-width: 720px) and (min-height: 480px)');
const isFramed = window.name === 'phone';

if (!isFramed) desk.addEventListener('change', () => location.reload());
// While we develop, React notes all that it draws, and the browser would keep it until the page is out of memory.
if (__DEV__) setInterval(() => performance.clearMeasures(), 5000);
void (desk.matches && !isFramed ? import('./panel') : import('./phone'));
