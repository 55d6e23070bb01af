// On the phone a finger that moved on presses nothing. A mouse clicks wherever it is let go.

const MOVED = 10;
let from = {x: 0, y: 0};

addEventListener('pointerdown', ({clientX, clientY}) => (from = {x: clientX, y: clientY}), true);
addEventListener(
  'click',
  event => {
    const isByHand = event.detail > 0; // The keyboard clicks without a place.
    if (isByHand && Math.hypot(event.clientX - from.x, event.clientY - from.y) > MOVED) event.stopPropagation();
  },
  true,
);
