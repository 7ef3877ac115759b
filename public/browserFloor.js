/*
 * Tells whoever opens the program in a browser that is too old for it; written for those, so that nothing in here is
 * newer than they are. What is looked for came with Chrome 111, Safari 16.4 and Firefox 121 at the latest: the floor
 * that the README names and the build aims at.
 */
(function () {
  function has(feature) {
    try {
      return !!feature();
    } catch (error) {
      return false;
    }
  }

  var isServed =
    has(function () { return [].toSorted && AbortSignal.timeout; }) &&
    has(function () { return new RegExp('(?<=a)b'); }) &&
    has(function () { return CSS.supports('selector(:has(a))'); }) &&
    has(function () { return CSS.supports('color', 'color-mix(in srgb, red, blue)'); });
  if (isServed || has(function () { return sessionStorage.getItem('velunor:old-browser'); })) return;

  // Where the program runs at all, it adds the way on (src/app/installed/oldBrowser.ts).
  var notice = document.createElement('div');
  notice.id = 'old-browser';
  notice.setAttribute('role', 'alert');
  notice.innerHTML =
    '<style>' +
    '#old-browser{position:fixed;top:0;right:0;bottom:0;left:0;overflow:auto;padding:64px 24px;' +
    'background:#050f1e;color:#fff;font:17px/1.5 sans-serif;text-align:center}' +
    '#old-browser h1{font-size:22px}#old-browser p{margin:16px 0}' +
    '#old-browser button{min-height:48px;padding:0 20px;border:1px solid #94b4e0;border-radius:12px;' +
    'background:#10243f;color:#fff;font:inherit}' +
    '</style>' +
    '<h1>Atualize o navegador</h1>' +
    '<p>Este navegador é antigo demais para o Velunor: partes do programa podem falhar ou não abrir.</p>' +
    '<p>No iPhone e no iPad é preciso o iOS 16.4 ou mais novo. Nos outros aparelhos, Chrome ou Edge 111, ' +
    'Firefox 121, Safari 16.4 ou mais novos.</p>' +
    '<p>O que você já salvou continua neste aparelho.</p>';
  document.body.appendChild(notice);
})();
