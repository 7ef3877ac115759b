/*
 * Runs the recording as a whole, from the buttons down to the database, against a simulated
 * browser, receiver and phone. `openProgram` loads the modules anew, so a test can close and
 * reopen the program while IndexedDB and `localStorage` keep what was written. Positions go in
 * through `walk` or the scripted phone's recorder, and results are read from `fieldState` or from
 * a program opened afterwards. A recording must be started, or the location asked for, before
 * `walk` has a listener. Writes often end after the call that caused them, hence the many
 * `vi.waitFor`.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createScriptedPhone } from '../../platform/device/scriptedPhone.testkit';
import { MemoryStorage } from '../../platform/store/memoryStorage.testkit';
import { stepTo } from './track.testkit';

// Vitest lifts this above the imports, and it also holds for modules loaded after
// `vi.resetModules`. Permission is granted at once, so no test has to answer a dialog.
vi.mock('@capacitor/local-notifications', () => ({
  LocalNotifications: {
    checkPermissions: async () => ({ display: 'granted' }),
    requestPermissions: async () => ({ display: 'granted' }),
  },
}));

// The camera answers at once, so the photo tests turn on the place and the storing alone.
vi.mock('../../platform/pictures/photos', () => ({
  takePhoto: async () => ({ status: 'taken', dataUrl: 'data:image/jpeg;base64,' }),
}));

/** The receiver of the device. */
const gps = { report: (_: GeolocationPosition) => {}, fail: (_: { code: number }) => {} };

/**
 * Serves as both `window` and `document`. The page counts as in view throughout, and as its
 * listeners are dropped, no change of visibility is ever heard.
 */
const page = { visibilityState: 'visible', addEventListener: () => {}, removeEventListener: () => {} };
// The programs of earlier tests must not hear of the later ones.
vi.stubGlobal('BroadcastChannel', undefined);
vi.stubGlobal('window', page);
vi.stubGlobal('document', page);
// Without `locks` two programs opened in one test can both record, which the tests of a killed
// page rely on: the first one is still alive in memory.
vi.stubGlobal('navigator', {
  locks: undefined,
  vibrate: () => true,
  geolocation: {
    // Gives neither a position nor an error, so whatever is heard comes through the watch.
    getCurrentPosition: () => {},
    // Keeps the callbacks of the latest watch in `gps`. With two programs open, `walk` therefore
    // reaches the one that began to watch last.
    watchPosition: (report: typeof gps.report, fail: typeof gps.fail) => {
      Object.assign(gps, { report, fail });
      return 1;
    },
    // Puts silent callbacks back whatever the id, so a `walk` after the end of a recording goes
    // nowhere instead of failing.
    clearWatch: () => Object.assign(gps, { report: () => {}, fail: () => {} }),
  },
});

/**
 * The place comes from `stepTo`, but the time is the present one. Steps of one test thus lie
 * almost no time apart, and by `isJump` a step of more than 80 m is then a jump, while 20 m is an
 * ordinary step.
 */
function walk(eastM: number, northM: number, accuracy = 5) {
  const { lat, lon } = stepTo(eastM, northM, 0);
  gps.report({
    coords: { latitude: lat, longitude: lon, accuracy },
    timestamp: Date.now(),
  } as GeolocationPosition);
}

/** A point as the phone's recorder hands it over. */
function native(seq: number, seconds: number, accuracy = 5) {
  // The way leads east at 2 m a second: points 10 s apart stand 20 m apart, more than the regular
  // step of 12 m. `seq` is given separately, so that a test can let the recorder count from 1
  // again.
  const { lat, lon, t } = stepTo(seconds * 2, 0, seconds);
  return { lat, lon, t, accuracy, seq };
}

/** The program as a new page finds it: only what was stored is there. */
async function openProgram() {
  // Drops the loaded modules and with them their state in memory. All imports have to come after
  // this, so that they share one set of instances: the `fieldState` that a test reads must be the
  // one that the buttons change. A later `import` in a test gets the newest set too.
  vi.resetModules();
  const [{ openFieldTools }, buttons, recording, keptTrack, area, marking, { fieldState }, position] =
    await Promise.all([
      import('./openFieldTools'),
      import('./recordingButtons'),
      import('./trackRecording'),
      import('./keptTrack'),
      import('../trackPanel/trackArea'),
      import('../trackPanel/trackArea'),
      import('../fieldState'),
      import('../positionWatch'),
    ]);
  // Once this is done the stored track is in `fieldState`, so tests count points right away. A
  // recording that goes on by itself may begin a little later and is waited for.
  await openFieldTools();
  return { ...buttons, ...recording, ...keptTrack, ...area, ...marking, ...position, fieldState };
}

const pointCount = ({ fieldState }: Awaited<ReturnType<typeof openProgram>>) =>
  fieldState().track.points.length;

// The database is shared by the whole file, so points, marks, photos and the mark of a running
// recording have to be removed before each test. `localStorage` is simply replaced.
beforeEach(async () => {
  vi.stubGlobal('localStorage', new MemoryStorage());
  // With the disclosure noted as read, the first press of the button starts a recording instead of
  // showing it.
  localStorage.setItem('velunor:bgloc:disclosed', '1');
  // A phone scripted by an earlier test would otherwise still be found by the next program.
  delete (globalThis as { Capacitor?: unknown }).Capacitor;
  // Else the last test's user has his tracks open.
  vi.resetModules();
  const store = await import('./trackStore');
  const { clearTrackPhotos } = await import('./trackStore');
  await Promise.all([
    store.clearTrackPoints(),
    store.clearTrackMarks(),
    clearTrackPhotos(),
    store.markRecording(false),
  ]);
});

test('a page that is killed loses nothing, and the next one goes on recording', async () => {
  const first = await openProgram();
  await first.toggleTrackRecording();
  for (const east of [0, 20, 40]) walk(east, 0);
  first.markTrackVertex();
  // The points are written in the background. Opening the next program before all three are stored
  // would test a loss that has nothing to do with the kill.
  await vi.waitFor(async () =>
    expect(await (await import('./trackStore')).loadTrackPoints()).toHaveLength(3),
  );

  // The first program is not ended: the mark and the time that it left make its recording look cut
  // off, and the second one takes it up.
  const second = await openProgram();
  await vi.waitFor(() => expect(second.fieldState().isRecording).toBe(true));
  expect(pointCount(second)).toBe(3);
  expect(second.fieldState().marks).toMatchObject([{ name: 'M1', accuracy: 5 }]);
  walk(60, 0);
  expect(pointCount(second)).toBe(4);
  // Ending answers with the points of the track: three from the first program and one from the
  // second.
  expect(await second.toggleTrackRecording()).toHaveLength(4);

  // After a proper end the mark is gone, so the points are read but no recording begins.
  const third = await openProgram();
  expect([pointCount(third), third.fieldState().isRecording]).toEqual([4, false]);
  // Else it would go on telling the store of later tests that a recording runs.
  await first.toggleTrackRecording();
});

test('a walk goes on while its user signs in again; who else signs in ends it and sees nothing of it', async () => {
  localStorage.setItem('velunor:user-scope:v1', 'ana');
  const program = await openProgram();
  const { setUserScope } = await import('../../platform/store/userScope');
  await program.toggleTrackRecording();
  for (const east of [0, 20, 40]) walk(east, 0);
  // Signing out is not yet another user: the point at 60 m still joins the track, and so does the
  // one at 80 m after the same user is back. That makes five, from 0 to 80 m.
  setUserScope(null);
  walk(60, 0);
  setUserScope('ana');
  walk(80, 0);
  expect(pointCount(program)).toBe(5);

  // Another user ends the recording and gets her own, empty track. The step at 100 m must reach
  // neither track, which the five points found at the end confirm.
  setUserScope('bia');
  await vi.waitFor(() => expect(pointCount(program)).toBe(0));
  expect(program.fieldState().isRecording).toBe(false);
  walk(100, 0);
  expect(pointCount(program)).toBe(0);

  setUserScope('ana');
  await vi.waitFor(() => expect(pointCount(program)).toBe(5));
  expect(program.fieldState().isRecording).toBe(false);
});

test('the next user sees nothing of a track that the program did not show before', async () => {
  localStorage.setItem('velunor:user-scope:v1', 'ana');
  const program = await openProgram();
  await program.toggleTrackRecording();
  for (const east of [0, 20]) walk(east, 0);
  await program.toggleTrackRecording();

  vi.resetModules();
  // The order matters: the session is resumed while the first user is signed in, and the user
  // changes before the tools open. The track must then be the second user's, though no program had
  // yet shown the first one's and could clear it away.
  await (await import('./trackSession')).resumeTrackSession();
  (await import('../../platform/store/userScope')).setUserScope('bia');
  const { openFieldTools } = await import('./openFieldTools');
  await openFieldTools();
  expect((await import('../fieldState')).fieldState().track.points).toHaveLength(0);
});

test("what the phone's recorder holds of one user's way gets into nobody else's track", async () => {
  localStorage.setItem('velunor:user-scope:v1', 'ana');
  const { bridge, script } = createScriptedPhone();
  vi.stubGlobal('Capacitor', bridge);
  const program = await openProgram();
  await program.toggleTrackRecording();
  // These points lie only in the phone's recorder. Ending the recording fetches them, hence the
  // count of two right after it.
  script.recorder.points.push(native(1, 0), native(2, 10));
  await program.toggleTrackRecording();
  expect(pointCount(program)).toBe(2);

  (await import('../../platform/store/userScope')).setUserScope('bia');
  const next = await openProgram();
  expect(pointCount(next)).toBe(0);
  await next.toggleTrackRecording();
  // Has the number 1 again, like a point of the first user's way. The second user must get exactly
  // this point, and the first still has her two afterwards.
  script.recorder.points.push(native(1, 900));
  await next.toggleTrackRecording();
  expect(pointCount(next)).toBe(1);

  (await import('../../platform/store/userScope')).setUserScope('ana');
  expect(pointCount(await openProgram())).toBe(2);
});

// With 255 points stored, the step to 100 m is the 256th and is refused; the step to 200 m is the
// 257th and opens a new block. The count of 257 is reached only if the older block is written
// again as well, not just the newest.
test('points that a full device refused are stored as soon as it has room', async () => {
  const { saveTrackPoints, loadTrackPoints } = await import('./trackStore');
  // The next point but one begins a block of its own.
  await saveTrackPoints(Array.from({ length: 255 }, (_, index) => stepTo(-20 * index, 0, index)));
  const program = await openProgram();
  await program.toggleTrackRecording();
  // Every write fails as on a full device, whichever store it goes to, while reading still works.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  walk(100, 0);
  await vi.waitFor(() => expect(program.fieldState().notice?.text).toContain('Memória do aparelho cheia'));
  put.mockRestore();
  walk(200, 0);
  await vi.waitFor(async () => expect(await loadTrackPoints()).toHaveLength(257));
  await program.toggleTrackRecording();
});

// Each row names the stores that refuse to open: in the first both the points and the marks stay
// unread, in the second only the points.
test.each([
  ['a track', ['points', 'lists']],
  ['a track without its marks', ['points']],
])('%s that the device does not hand over at the start is not written over', async (_, refused) => {
  const { saveTrackPoints, saveTrackMarks } = await import('./trackStore');
  await saveTrackPoints([0, 1, 2].map((index) => stepTo(-20 * index, 0, index)));
  await saveTrackMarks([{ ...stepTo(0, 0, 0), name: 'M1', accuracy: 5 }]);
  // The real method is kept to be called for the other stores. It needs the database as `this`,
  // hence the `function` below instead of an arrow.
  const { transaction } = IDBDatabase.prototype;
  const refusal = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (
    this: IDBDatabase,
    stores,
    ...options
  ) {
    // `transaction` takes one name or a list of names; `flat` makes a list of both.
    if (refused.some((store) => [stores].flat().includes(store))) throw new DOMException('', 'UnknownError');
    return transaction.call(this, stores, ...options);
  });
  const program = await openProgram();
  // The refusal covers the opening alone. From here on the store works, and the danger is that the
  // empty track in memory replaces the one on the device.
  refusal.mockRestore();
  expect(pointCount(program)).toBe(0);
  await program.toggleTrackRecording();
  for (const east of [100, 200]) walk(east, 0);
  await program.markTrackVertex();
  await program.toggleTrackRecording();
  const next = await openProgram();
  // Three old points and two new ones. The new mark is called M2 in both rows, even where M1 could
  // not be read at the start.
  expect(pointCount(next)).toBe(5);
  expect(next.fieldState().marks.map(({ name }) => name)).toEqual(['M1', 'M2']);
});

// From 26 m on, the positions at 30 and 35 m are 4 and 9 m away, short of the regular 12 m, so the
// line measures 26 m while recording. Ending adds the last position heard: four points and 35 m.
test('the line ends where the surveyor stopped, though he made no whole step there', async () => {
  const program = await openProgram();
  await program.toggleTrackRecording();
  for (const east of [0, 13, 26, 30, 35]) walk(east, 0);
  expect(program.fieldState().track.lengthM).toBeCloseTo(26, 0);
  await program.toggleTrackRecording();
  expect(program.fieldState().track.lengthM).toBeCloseTo(35, 0);
  expect(await (await import('./trackStore')).loadTrackPoints()).toHaveLength(4);

  // Going on from there he stands: that is no way.
  await program.toggleTrackRecording();
  // Standing at 35 m and moving 2 m stays below the smallest step of 3 m, so neither the new start
  // nor the end may add a point.
  for (const east of [35, 37]) walk(east, 0);
  await program.toggleTrackRecording();
  expect(pointCount(program)).toBe(4);
});

// Only `Date` is faked, so promises and timers run as usual. The second point is 10 s older than
// the first, and must still be kept.
test('a clock that is set back by some seconds costs no point', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const program = await openProgram();
  await program.toggleTrackRecording();
  walk(0, 0);
  vi.setSystemTime(Date.now() - 10_000);
  walk(20, 0);
  await program.toggleTrackRecording();
  vi.useRealTimers();
  expect(pointCount(program)).toBe(2);
});

test('a recording that begins while the track of another window is read goes on from that one', async () => {
  const channels: { onmessage?: () => void }[] = [];
  vi.stubGlobal(
    'BroadcastChannel',
    class {
      /**
       * Collects the channels and delivers nothing by itself, so that the test decides when a
       * window hears of a change.
       */
      onmessage?: () => void;
      postMessage() {}
      constructor() {
        channels.push(this);
      }
    },
  );
  const first = await openProgram();
  const second = await openProgram();
  // The last program opened below gets no channel.
  vi.stubGlobal('BroadcastChannel', undefined);
  await first.toggleTrackRecording();
  for (const east of [0, 20, 40]) walk(east, 0);
  await first.toggleTrackRecording();
  // The newest channel belongs to the second program. Its listener starts reading the track again
  // and is not waited for, so the recording on the next line begins in the middle of that.
  channels.at(-1)!.onmessage!();
  await second.toggleTrackRecording();
  walk(60, 0);
  await second.toggleTrackRecording();
  // Three points of the first window and one of the second: had the second gone on from its old,
  // empty track, the three would be lost or the new one would stand alone.
  expect(pointCount(await openProgram())).toBe(4);
});

test('a recording that stood still tells for how long', async () => {
  // The mark is written with a time 12 minutes back. That is well within the 12 hours in which a
  // recording is taken up again, but long enough to be told to the surveyor.
  vi.useFakeTimers({ now: Date.now() - 12 * 60_000, toFake: ['Date'] });
  await (await import('./trackStore')).markRecording(true);
  vi.useRealTimers();
  const program = await openProgram();
  await vi.waitFor(() => expect(program.fieldState().isRecording).toBe(true));
  expect(program.fieldState().notice?.text).toContain('ficou parada por 12 min');
  await program.toggleTrackRecording();
});

// 13 hours are beyond the limit of 12, so the recording counts as ended although its mark is still
// set. Finding that out also clears the mark, as the last line checks.
test('an old recording of another day does not begin by itself', async () => {
  localStorage.setItem('velunor:track:session-active:v1', '1');
  vi.useFakeTimers({ now: Date.now() - 13 * 3_600_000, toFake: ['Date'] });
  await (await import('./trackStore')).noteRecordingAlive();
  vi.useRealTimers();
  const program = await openProgram();
  expect(program.fieldState().isRecording).toBe(false);
  expect(localStorage.getItem('velunor:track:session-active:v1')).toBeNull();
});

test('a refused location ends the recording', async () => {
  const program = await openProgram();
  await program.toggleTrackRecording();
  // Code 1 is the refusal of permission in the Geolocation API. Waiting longer would bring no
  // position, so recording and locating both end.
  gps.fail({ code: 1 });
  expect(program.fieldState()).toMatchObject({
    isRecording: false,
    isLocating: false,
    locationError: expect.stringContaining('Permita a localização precisa'),
  });
});

test('the track stays until the area made of it is a project', async () => {
  const program = await openProgram();
  await program.toggleTrackRecording();
  for (const [east, north] of [
    [0, 0],
    [100, 0],
    [100, 100],
    [0, 100],
    // Back where it began, as far as the receiver can tell.
    [0, 4],
  ] as const) {
    walk(east, north);
  }
  await program.toggleTrackRecording();
  const area = (await program.takeTrackArea())!;
  // The fifth position lies 4 m from the first and closes the ring, so the area has four corners
  // while the track keeps all five points.
  expect(area).toHaveLength(4);
  expect(pointCount(program)).toBe(5);
  // Taking the area must not touch the store: until there is a project, a program opened anew
  // still finds the track.
  expect(pointCount(await openProgram())).toBe(5);
  // One corner was moved since.
  await program.releaseTrackOfArea([{ lat: -15, lon: -47 }, ...area.slice(1)]);
  expect(pointCount(program)).toBe(0);
  expect(pointCount(await openProgram())).toBe(0);
});

test('a walk at another property is no part of the area, and stays', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const program = await openProgram();
  await program.toggleTrackRecording();
  for (const east of [0, 100, 200]) walk(east, 0);
  await program.markTrackVertex();
  await program.toggleTrackRecording();
  // An hour and some 20 km part the two walks.
  vi.setSystemTime(Date.now() + 3_600_000);
  await program.toggleTrackRecording();
  for (const [east, north] of [
    [20_000, 0],
    [20_100, 0],
    [20_100, 100],
    [20_000, 100],
  ] as const) {
    walk(east, north);
  }
  await program.toggleTrackRecording();
  const area = (await program.takeTrackArea())!;
  // The area lies wholly beyond 10 km east, so it has its four corners from the second walk and
  // none from the first.
  expect(area.map(({ lon }) => lon > stepTo(10_000, 0, 0).lon)).toEqual([true, true, true, true]);
  await program.releaseTrackOfArea(area);
  vi.useRealTimers();
  const next = await openProgram();
  // Releasing the area removes the four points that it was made of. The three of the first walk
  // and the mark set there stay, in the store as well.
  expect(pointCount(next)).toBe(3);
  expect(next.fieldState().marks).toHaveLength(1);
});

test('where the receiver jumps away and comes back the area has no corner', async () => {
  const program = await openProgram();
  await program.toggleTrackRecording();
  const steps = [0, 20, 40, 60];
  for (const east of steps) walk(east, 0);
  for (const north of steps) walk(60, north);
  // More than 1 km from the corner at 60, 60, in almost no time. The second position there is a
  // step of about 22 m, so the error is a short stretch of points and not a single stray one.
  walk(900, 700);
  walk(910, 720);
  for (const east of steps.toReversed()) walk(east, 60);
  for (const north of steps.toReversed()) walk(0, north);
  await program.toggleTrackRecording();
  const area = (await program.takeTrackArea())!;
  expect(area).toHaveLength(4);
  // The true square reaches 60 m north and the stray points 700 m or more. A corner above 100 m
  // would be one of the receiver's errors.
  expect(area.every(({ lat }) => lat < stepTo(0, 100, 0).lat)).toBe(true);
});

test('a corner marked twice is one corner of the area, which has the name of its mark', async () => {
  const program = await openProgram();
  await program.toggleTrackRecording();
  for (const [east, north] of [
    [0, 0],
    [100, 0],
    [100, 100],
  ] as const) {
    walk(east, north);
    await program.markTrackVertex();
    // The second press at the same place adds no mark and says so, naming the one that is there.
    // Three names in the area, not six, show that nothing was doubled.
    await program.markTrackVertex();
  }
  expect(program.fieldState().notice?.text).toBe('Vértice M3 já está marcado aqui.');
  expect((await program.takeTrackArea())!.map(({ name }) => name)).toEqual(['M1', 'M2', 'M3']);
});

test('another drawing that becomes a project leaves the track alone', async () => {
  const program = await openProgram();
  await program.toggleTrackRecording();
  for (const east of [0, 100, 200]) walk(east, east === 100 ? 60 : 0);
  await program.toggleTrackRecording();
  await program.takeTrackArea();
  // Has no corner in common with the track, which began near 15.78° south. Taking an area earlier
  // does not suffice to clear the track: the drawing that is released has to match it.
  const parcel = [0, 1, 2].map((corner) => ({ lat: -15 - corner / 100, lon: -47 - (corner % 2) / 100 }));
  await program.releaseTrackOfArea(parcel);
  expect(pointCount(program)).toBe(3);
});

test('a corner is marked where the surveyor stands now, or not at all', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const program = await openProgram();
  await program.toggleTrackRecording();
  walk(0, 0);
  await program.markTrackVertex();
  // On into the forest, where the receiver knows no more than the region.
  vi.setSystemTime(Date.now() + 4000);
  walk(5, 0, 800);
  // Not awaited, because it settles only when a usable position comes. The press after it finds
  // this one still waiting and must not lead to a mark of its own.
  const marking = program.markTrackVertex();
  await program.markTrackVertex();
  expect(program.fieldState().notice?.text).toBe('Aguarde o GPS travar para marcar o vértice.');
  walk(7, 0, 800);
  // The first position exact enough: the mark gets this place and its accuracy of 12 m, not the
  // place of the press at 5 m.
  walk(9, 0, 12);
  await marking;
  expect(program.fieldState().marks).toMatchObject([
    { name: 'M1', accuracy: 5, lon: stepTo(0, 0, 0).lon },
    { name: 'M2', accuracy: 12, lon: stepTo(9, 0, 0).lon },
  ]);

  // After 25 s of silence the last position no longer tells where the surveyor is. The new press
  // waits for a fresh one, and when the receiver refuses, nothing is marked rather than an old
  // place.
  vi.setSystemTime(Date.now() + 25_000);
  const silent = program.markTrackVertex();
  gps.fail({ code: 1 });
  await silent;
  expect(program.fieldState().notice?.text).toContain('o vértice não foi marcado');
  expect(program.fieldState().marks).toHaveLength(2);
  await program.toggleTrackRecording();
  vi.useRealTimers();
});

test('a map follows the first fix, better ones and long moves, and every fix of a recording', async () => {
  const program = await openProgram();
  const zooms: number[] = [];
  program.followPosition({ follow: ({ leastZoom }) => zooms.push(leastZoom), isElsewhere: false });
  program.startLocationWatch();
  walk(0, 0, 500);
  walk(0, 0, 20);
  walk(60, 0, 20);
  walk(60, 0, 10);
  walk(180, 0, 12);
  // Five fixes lead to four moves of the map, so one of them changed too little to follow. The
  // demanded zoom grows as the place gets more exact, and is 0 for the later moves.
  expect(zooms).toEqual([15, 16, 0, 0]);
  await program.toggleTrackRecording();
  walk(180, 0, 12);
  walk(180, 0, 12);
  walk(180, 0, 150);
  // While recording, the map moves although the surveyor stands still. Three fixes bring two
  // moves; the last fix, with 150 m, is also less exact than a recording accepts.
  expect(zooms.slice(4)).toEqual([17, 0]);
  await program.toggleTrackRecording();
});

test('a map opened for another place stays there during a recording, until the surveyor asks where he is', async () => {
  const program = await openProgram();
  await program.toggleTrackRecording();
  walk(0, 0);
  const follow = vi.fn();
  program.followPosition({ follow, isElsewhere: true });
  walk(20, 0);
  // The map was opened for another place, so the fixes of the running recording leave it there.
  // Asking for the own position lifts that, after which the press and one more step bring two
  // moves.
  expect(follow).not.toHaveBeenCalled();
  program.toggleMyLocation();
  walk(40, 0);
  expect(follow).toHaveBeenCalledTimes(2);
  await program.toggleTrackRecording();
});

test('a map opened for another place stays there when a recording goes on after a restart', async () => {
  const first = await openProgram();
  await first.toggleTrackRecording();
  walk(0, 0);
  // `openProgram` can't be used here: the map has to be registered between loading the modules and
  // opening the tools, so that it is already there when the recording goes on.
  vi.resetModules();
  const { followPosition } = await import('../positionWatch');
  const { openFieldTools } = await import('./openFieldTools');
  const { toggleTrackRecording } = await import('./recordingButtons');
  const { fieldState } = await import('../fieldState');
  const follow = vi.fn();
  followPosition({ follow, isElsewhere: true });
  await openFieldTools();
  await vi.waitFor(() => expect(fieldState().isRecording).toBe(true));
  walk(20, 0);
  // The position did arrive, so the map stays because of `isElsewhere` and not because nothing was
  // heard.
  expect(fieldState().position).toBeDefined();
  expect(follow).not.toHaveBeenCalled();
  await toggleTrackRecording();
  // The first program was left running as if killed; it is ended here so that it does not go on
  // writing during later tests.
  await first.toggleTrackRecording();
});

test('what the phone recorded while the program was closed is there once, inaccurate points left out', async () => {
  // The third point has an accuracy of 150 m, beyond the limit of 100 m, so two of the three are
  // taken over.
  const { bridge, script } = createScriptedPhone({
    recorder: { running: true, paused: false, points: [native(1, 0), native(2, 10), native(3, 20, 150)] },
  });
  vi.stubGlobal('Capacitor', bridge);
  const program = await openProgram();
  expect(program.fieldState()).toMatchObject({ isRecording: true, profile: 'precise' });
  expect(pointCount(program)).toBe(2);
  script.recorder.points.push(native(4, 30));
  await program.toggleTrackRecording();
  expect(pointCount(program)).toBe(3);
  expect(script.recorder.running).toBe(false);

  // Cleared, the recorder counts from 1 again: these are other points.
  script.recorder.points = [native(1, 40), native(2, 50)];
  await program.mergeNativeTrackPoints();
  await program.mergeNativeTrackPoints();
  expect(pointCount(program)).toBe(5);
});

test('a way that the phone and the device both hold is there once, though the device was late', async () => {
  const points = [native(1, 0), native(2, 10), native(3, 20)];
  const { saveTrackPoints } = await import('./trackStore');
  await saveTrackPoints(points);
  const { bridge } = createScriptedPhone({ recorder: { running: true, paused: false, points } });
  vi.stubGlobal('Capacitor', bridge);
  // The device refuses while the program opens, so at first only the phone's copy of the way is
  // known. The stored copy turns up later, and the same three points must not become six.
  const refusal = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(() => {
    throw new DOMException('', 'UnknownError');
  });
  const program = await openProgram();
  refusal.mockRestore();
  await program.toggleTrackRecording();
  expect(pointCount(program)).toBe(3);
});

test('a recording that ended in a pause does not begin with it', async () => {
  const { bridge, script } = createScriptedPhone();
  vi.stubGlobal('Capacitor', bridge);
  const program = await openProgram();
  await program.toggleTrackRecording();
  await program.toggleTrackPause();
  expect(program.fieldState().isPaused).toBe(true);
  // Ending takes the pause back. Were it left, the next recording would begin paused and the phone
  // would keep no points.
  await program.toggleTrackRecording();
  await program.toggleTrackRecording();
  await vi.waitFor(() => expect(script.recorder).toMatchObject({ running: true, paused: false }));
  expect(program.fieldState().isPaused).toBe(false);
  await program.toggleTrackRecording();
});

test('a recording that the phone had stopped asks to be protected', async () => {
  // The recorder claims to run but stored its last point 4 minutes ago. From this gap the program
  // concludes that the system stopped it.
  const { bridge } = createScriptedPhone({
    recorder: { running: true, paused: false, points: [], lastStoredAt: Date.now() - 240_000 },
  });
  vi.stubGlobal('Capacitor', bridge);
  const program = await openProgram();
  expect(program.fieldState()).toMatchObject({
    sheet: 'protect',
    notice: { text: expect.stringContaining('A trilha foi interrompida pelo sistema do celular.') },
  });
  await program.toggleTrackRecording();
});

test('a photo stands where the surveyor is now; without a receiver it says that nobody measured it', async () => {
  const program = await openProgram();
  const { captureFieldPhoto } = await import('../photos/fieldPhotos');
  program.followPosition({ follow: () => {}, isElsewhere: false });
  program.toggleMyLocation();
  walk(0, 0);
  program.toggleMyLocation();
  // The place handed over, 900 m east and north, serves until the receiver answers. The position
  // known from before is old, as the watch has ended, and must not be used either.
  const taking = captureFieldPhoto(stepTo(900, 900, 0));
  await vi.waitFor(() => expect(program.fieldState().photos).toHaveLength(1));
  await vi.waitFor(() => {
    // The step is repeated within `waitFor` because the photo's own watch begins at some later
    // moment, and a position reported before that is lost.
    walk(300, 40);
    expect(program.fieldState().photos[0]).toMatchObject({ lat: stepTo(300, 40, 0).lat });
  });
  await taking;
  // Asking for the photo's place leaves the shown position as it was and the location switched
  // off.
  expect(program.fieldState()).toMatchObject({ isLocating: false, position: { lat: stepTo(0, 0, 0).lat } });
  expect(program.fieldState().photos).toEqual([expect.not.objectContaining({ isUnplaced: true })]);
  const fresh = await openProgram();
  const { captureFieldPhoto: capture } = await import('../photos/fieldPhotos');
  const silent = capture(stepTo(900, 900, 0));
  await vi.waitFor(() => {
    gps.fail({ code: 1 });
    expect(fresh.fieldState().notice?.text).toContain('sem local medido');
  });
  await silent;
  const { loadTrackPhotos } = await import('./trackStore');
  // Photos are read in the order of their keys, which are their times: first the one with a
  // measured place, then the one that nobody measured.
  expect((await loadTrackPhotos()).map(({ isUnplaced }) => isUnplaced)).toEqual([undefined, true]);
});

test('a photo that the device has no room for is not called kept while the receiver is asked', async () => {
  const program = await openProgram();
  const { captureFieldPhoto } = await import('../photos/fieldPhotos');
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  // Restores `put` even when an expectation fails, since the prototype is shared with all later
  // tests.
  onTestFinished(() => put.mockRestore());
  const notices = new Set<string | undefined>();
  const taking = captureFieldPhoto(stepTo(900, 900, 0));
  await vi.waitFor(() => {
    walk(300, 40);
    // Gathers every notice seen on the way, not just the last. A message that appears briefly,
    // such as one about the marked place, would join the set and fail the test.
    notices.add(program.fieldState().notice?.text);
    expect(program.fieldState().photos).toMatchObject([{ lat: stepTo(300, 40, 0).lat }]);
  });
  await taking;
  notices.add(program.fieldState().notice?.text);
  notices.delete(undefined);
  expect([...notices]).toEqual([expect.stringContaining('esta foto não foi guardada')]);
});

test('of a photo that is deleted while the receiver is asked nothing more is said', async () => {
  const program = await openProgram();
  const { captureFieldPhoto, deleteFieldPhoto } = await import('../photos/fieldPhotos');
  const { hideFieldNotice } = await import('../fieldState');
  const taking = captureFieldPhoto(stepTo(900, 900, 0));
  await vi.waitFor(() => expect(program.fieldState().notice?.text).toContain('Buscando o GPS'));
  await deleteFieldPhoto(program.fieldState().photos[0]!.t);
  // Clears the notice of the search, so that whatever is said after the receiver's answer would be
  // seen.
  hideFieldNotice();
  await vi.waitFor(() => gps.fail({ code: 1 }));
  await taking;
  expect(program.fieldState()).toMatchObject({ photos: [], notice: undefined });
});

test('a photo that could not be removed from the device is on the map again', async () => {
  const { saveTrackPhoto } = await import('./trackStore');
  const photo = { ...stepTo(0, 0, 0), dataUrl: 'data:image/jpeg;base64,' };
  await saveTrackPhoto(photo);
  const program = await openProgram();
  const { deleteFieldPhoto } = await import('../photos/fieldPhotos');
  const remove = vi.spyOn(IDBObjectStore.prototype, 'delete').mockImplementation(() => {
    throw new DOMException('', 'InvalidStateError');
  });
  await deleteFieldPhoto(photo.t);
  remove.mockRestore();
  // The photo leaves the map before the device has agreed. When the device refuses, it has to come
  // back, or the surveyor would believe it gone until the next start.
  expect(program.fieldState()).toMatchObject({
    photos: [{ t: photo.t }],
    notice: { text: expect.stringContaining('Não foi possível remover') },
  });
  await deleteFieldPhoto(photo.t);
  expect(program.fieldState().photos).toEqual([]);
});

test('that few more photos have room is said beside the place of this one', async () => {
  const program = await openProgram();
  const { captureFieldPhoto } = await import('../photos/fieldPhotos');
  const device = navigator;
  // Only `storage` is added; the rest of the simulated device, with its receiver, stays. The old
  // `navigator` is put back because the stubs serve the whole file.
  vi.stubGlobal('navigator', { ...device, storage: { estimate: async () => ({ quota: 100, usage: 0 }) } });
  onTestFinished(() => void vi.stubGlobal('navigator', device));
  const taking = captureFieldPhoto(stepTo(900, 900, 0));
  await vi.waitFor(() => {
    walk(300, 40);
    expect(program.fieldState().photos).toMatchObject([{ lat: stepTo(300, 40, 0).lat }]);
  });
  await taking;
  // One notice has to carry both messages, the place first. Two separate ones would replace each
  // other.
  expect(program.fieldState().notice?.text).toMatch(/^Local da foto marcado.*Pouco espaço.*cerca de 4 fotos/);
});

test('a note that is typed without a pause is stored while it grows', async () => {
  const { saveTrackPhoto, loadTrackPhotos } = await import('./trackStore');
  const photo = { ...stepTo(0, 0, 0), dataUrl: 'data:image/jpeg;base64,' };
  await saveTrackPhoto(photo);
  await openProgram();
  const { setFieldPhotoNote } = await import('../photos/fieldPhotos');
  // The changes come at 0, 300 and 600 ms, and the clock stops at 900. A wait that began anew with
  // each letter would not show "Ma" in the store; one that runs on from the first change writes
  // after 300 and by 600 ms, when the note is "Ma". Going back to real timers drops what is still
  // pending.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (const note of ['M', 'Ma', 'Mar']) {
    setFieldPhotoNote(photo.t, note);
    vi.advanceTimersByTime(300);
  }
  vi.useRealTimers();
  await vi.waitFor(async () => expect(await loadTrackPhotos()).toMatchObject([{ note: 'Ma' }]));
});

test('a note that the device has no room for is not taken for kept', async () => {
  const { saveTrackPhoto } = await import('./trackStore');
  const photo = { ...stepTo(0, 0, 0), dataUrl: 'data:image/jpeg;base64,' };
  await saveTrackPhoto(photo);
  const noteKept = vi.fn();
  // `doMock` is not lifted to the top and works on later imports only, so it has to stand before
  // `openProgram`, which loads the modules anew. It is taken back once they are loaded, to leave
  // later tests the real module.
  vi.doMock('../../platform/store/refusedWrites', () => ({ noteKept }));
  await openProgram();
  const { saveNote, setFieldPhotoNote } = await import('../photos/fieldPhotos');
  vi.doUnmock('../../platform/store/refusedWrites');
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  setFieldPhotoNote(photo.t, 'Porteira');
  saveNote();
  // The failed write is reported under the note's name, and the next successful one takes the
  // report back under the same name.
  await vi.waitFor(() => expect(noteKept).toHaveBeenLastCalledWith('a anotação da foto de campo', false));
  put.mockRestore();
  setFieldPhotoNote(photo.t, 'Porteira nova');
  saveNote();
  await vi.waitFor(() => expect(noteKept).toHaveBeenLastCalledWith('a anotação da foto de campo', true));
});
