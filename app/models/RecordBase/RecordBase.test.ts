/*
 * Checks that records survive the trip to serialized data or a database row and back, and how
 * cloning, subtypes, defaults and key paths behave. Stop covers most kinds of fields, while Event
 * and Payment cover the choice of a class by a field's value. Subtypes are registered as the
 * module loads, before a test reads through the family. The tests can share one stop because
 * records are frozen and `clone` leaves the original as it is.
 */
import { expect, test } from 'vitest'
import { defineSubtypes, Model, mapTable, Types } from '.'

class Place extends Model.createType({
  name: 'Place',
  fields: { state: Types.STR({ required: true }), miles: Types.NUMBER() },
}) {}

class Stop extends mapTable({
  name: 'Stop',
  tableName: 'stop',
  fields: {
    id: Types.ID(),
    stoppedAt: Types.DATETIME({ serializedName: 'stopped_at' }),
    gallons: Types.NUMBER({ default: 0 }),
    isPaid: Types.BOOL({ columnName: 'paid' }),
    places: Types.LISTOF(Place, { serializedName: 'all_places' }),
    byDate: Types.MAPOF(Types.NUMBER()),
    next: Types.MODEL(Place),
    rssi: Types.TRANSIENT<number>(),
  },
}) {
  get isLarge() {
    return this.gallons > 100
  }
  refill(gallons: number) {
    return this.clone({ gallons: this.gallons + gallons })
  }
}

class Garage extends mapTable({
  name: 'Garage',
  tableName: 'garage',
  fields: { id: Types.ID(), doors: Types.LISTOF(Types.OBJECT()) },
}) {}

const event = { id: Types.ID(), type: Types.STR<string>(), note: Types.STR() }
class Event extends mapTable({
  name: 'Event',
  tableName: 'event',
  polymorphicOn: 'type',
  fields: { ...event, amount: Types.NUMBER(), payload: Types.OBJECT() },
}) {
  get label() {
    return `${this.type}:${this.amount}`
  }
}
/**
 * A subtype has just the fields listed here, so it must repeat the common ones, including `type`,
 * whose default becomes 'PAY'. `amount` is left out and therefore reads as null.
 */
class Payment extends Model.createSubtype(Event, {
  name: 'Payment',
  value: 'PAY',
  fields: { ...event, payload: Types.MODEL(Place) },
}) {
  static Payload = Place
  get where() {
    return this.payload?.state
  }
}
defineSubtypes(Event, [Payment])

const stop = new Stop({
  stoppedAt: Temporal.Instant.from('2024-03-10T07:00:00-05:00'),
  isPaid: true,
  places: [new Place({ state: 'TX' })],
  byDate: new Map([['2024-03-10', 5]]),
  rssi: 3,
})

test('a record can be read from its serialized form and from its database row', () => {
  const data = JSON.parse(JSON.stringify(Model.serialize(stop)))
  expect(data).toEqual({
    id: null,
    stopped_at: '2024-03-10T12:00:00.000Z',
    gallons: 0,
    isPaid: true,
    all_places: [{ state: 'TX', miles: null }],
    byDate: { '2024-03-10': 5 },
    next: null,
  })
  // The copy has no `rssi`, but `equals` skips transient fields.
  expect(Model.deserialize(data, Stop).equals(stop)).toBe(true)

  const type = Model.getType(Stop)
  const row = Object.fromEntries(
    Object.keys(type.fields)
      .filter(name => !type.fields[name].isTransient)
      .map(name => [type.fields[name].columnName, type.serializeColumn(name, stop)]),
  )
  // Columns follow `columnName`, not `serializedName`: the list stays under `places`, as JSON
  // text.
  expect(row).toMatchObject({ paid: 1, places: '[{"state":"TX","miles":null}]' })
  expect(Stop.fromRow(row).equals(stop)).toBe(true)
  expect(Stop.fromRow(row)).toBeInstanceOf(Stop)
})

test('a clone has the same type, and is the record itself if nothing differs', () => {
  // `gallons` is already 0 by default, so nothing differs.
  expect(stop.clone({ gallons: 0 })).toBe(stop)
  expect(stop.refill(150)).toMatchObject({ isLarge: true, rssi: 3 })
  expect(stop.refill(150).equals(stop)).toBe(false)
  expect(() => Object.assign(stop, { gallons: 5 })).toThrow()
})

test('records that are read through their family get the right subtype', () => {
  const payment = new Payment({ payload: new Place({ state: 'CA' }) })
  const read = Model.deserialize(Model.serialize(payment), Event)
  expect(read).toBeInstanceOf(Payment)
  expect(read.equals(payment)).toBe(true)
  expect(read.label).toBe('PAY:null')
  expect(payment.clone({ note: 'x' }).where).toBe('CA')
  // No subtype is registered for 'NEW', so the family's own class is used.
  expect(Model.deserialize({ type: 'NEW', amount: 2 }, Event).label).toBe('NEW:2')
})

test('a missing required field throws, and other missing fields get their defaults', () => {
  expect(() => Model.deserialize({}, Place)).toThrow('Place.state is missing')
  // The column text parses to the number 7, which the list codec rejects.
  expect(() => Garage.fromRow({ doors: '7' })).toThrow('not a list')
  expect(Model.deserialize({ all_places: null }, Stop)).toMatchObject({ gallons: 0, places: [] })
  // An object in a text field would crash the app when a screen shows it.
  expect(Model.deserialize({ type: 'NEW', note: { text: 'x' } }, Event)).toMatchObject({
    note: null,
  })
})

test('a path of serialized names is converted through nested records', () => {
  // The list's element type, Place, resolves the second key.
  expect(Stop.fieldPathFromSerializedKeyPath('all_places.miles')).toBe('places.miles')
})

test('a number in place of a record throws instead of becoming an empty record', () => {
  // The message matters: without the type check, the required `state` would still throw, but as a
  // missing field.
  expect(() => Model.deserialize(7 as never, Place)).toThrow('7 is no record')
})
