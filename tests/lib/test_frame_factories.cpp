// Objects and functions by name, singletons and handles.
#include "test_frame.h"

#include "functionmap.h"
#include "handle.h"
#include "objectfactory.h"
#include "registration.h"

#include <sstream>

namespace {
// Exercises factories and function maps keyed by name, one-time registration, singleton lifetimes
// and shared handles. Factories are reached through Instance(), so names registered there outlast
// the statement that adds them. Shape counts destructions in a static, which the Handle test sets
// to zero before it compares. Expected failures run inside thrownBy, and inside errorsOf where the
// error stream matters too.
struct Shape
{
  virtual ~Shape() { ++destroyed; }
  static inline int destroyed = 0;
};
struct Square : Shape
{
  Square(XMLReader& xml, const std::string& path) { read(xml, path + "/side", side); }
  int side;
};
struct Circle : Shape
{
};

// What the primary node prints on the error stream while a step runs.
template <class Step> std::string errorsOf(Step step)
{
  std::ostringstream errors;
  WrenIO::cerr.init(errors);
  step();
  // Must be reached before errors goes out of scope, so a step has to catch its own exceptions, as
  // the callers do with thrownBy.
  WrenIO::cerr.init(std::cerr);
  return errors.str();
}

TEST(Factory, MakesTheKindThatWasRegisteredFirst)
{
  using ShapeFactory = Factory<Shape>;
  auto& factory = ShapeFactory::Instance();
  const auto square = [](XMLReader& xml, const std::string& path) -> Shape* { return new Square(xml, path); };
  const auto circle = [](XMLReader&, const std::string&) -> Shape* { return new Circle; };
  EXPECT_TRUE(factory.registerObject("B", square));
  EXPECT_TRUE(factory.registerObject("A", circle));
  EXPECT_TRUE(factory.registerObject("AB", circle));
  // B is taken: the second registration is refused and the first function stays, as the cast to
  // Square below confirms.
  EXPECT_FALSE(factory.registerObject("B", circle));

  std::istringstream text("<s><side>3</side></s>");
  XMLReader xml(text);
  const Handle<Shape> shape(factory.createObject("B", xml, "/s"));
  EXPECT_EQ(shape.cast<Square>()->side, 3);

  std::string thrown;
  const std::string errors = errorsOf([&] { thrown = thrownBy([&] { factory.createObject("b", xml, "/s"); }); });
  EXPECT_EQ(thrown, "Factory error: unknown identifier: id = b\n");
  // The keys come out sorted, not in the order B, A, AB of their registration; only the primary
  // node prints them.
  if (Layout::primaryNode()) {
    EXPECT_EQ(errors, "Couldnt find key b in the map: \nAvailable Keys are : \nA\nAB\nB\n");
  }
}

Circle* makeCircle(XMLReader&, const std::string&) { return new Circle; }

TEST(Factory, TakesATableOfKindsWithOneFunction)
{
  XMLReader xml;
  // The second round registers the same names again and must still get true, unlike registerObject
  // above, which refuses a name that is taken.
  for (int round = 0; round < 2; ++round)
    for (const char* name : {"A", "B", "C"}) {
      EXPECT_TRUE((registerKind<Factory<Circle>, makeCircle>(name)));
      EXPECT_NO_THROW(Handle<Circle>(Factory<Circle>::Instance().createObject(name, xml, "")));
    }
}

struct Tag
{
};
TEST(FunctionMap, CallsByName)
{
  FunctionMap<Tag, int(const std::string&, int)> map;
  EXPECT_TRUE(map.registerFunction("longer", [](const std::string& s, int n) { return int(s.size()) + n; }));
  EXPECT_EQ(map.callFunction("longer", "abc", 4), 7);
  errorsOf([&] {
    EXPECT_EQ(thrownBy([&] { map.callFunction("", "abc", 4); }), "FunctionMap error: unknown identifier: id = \n");
  });
}

TEST(Registration, RunsOnceAndGoesOnAfterARefusal)
{
  static int calls = 0;
  bool registered = false;
  const auto family = [&] {
    // The first step raises calls to 1 and returns false, yet the second still runs and raises it
    // to 2. A later call runs neither and returns true, so calls stays 2.
    return registerOnce(registered, {[] { return ++calls < 0; }, [] { return ++calls > 0; }});
  };
  EXPECT_FALSE(family());
  EXPECT_TRUE(family());
  EXPECT_EQ(calls, 2);
}

template <class Lifetime> void destroyAndUse()
{
  using Text = SingletonHolder<std::string, CreateUsingNew, Lifetime>;
  Text::Instance() = "used";
  Text::DestroySingleton();
  EXPECT_EQ(Text::Instance(), "");
}
struct Unscheduled : DefaultLifetime
{
  // Drops the function it is given, so nothing is scheduled and only the explicit DestroySingleton
  // ends the object.
  static void scheduleDestruction(void (*)()) {}
};
TEST(Singleton, IsDeadAfterItsDestructionUnlessItMayComeBack)
{
  destroyAndUse<NoDestroy>();
  EXPECT_THROW(destroyAndUse<Unscheduled>(), std::logic_error);
  // Names the same holder type as destroyAndUse<Unscheduled>, whose object is already destroyed,
  // so it is still dead here.
  EXPECT_THROW((SingletonHolder<std::string, CreateUsingNew, Unscheduled>::Instance()), std::logic_error);
}

TEST(Handle, DeletesTheObjectWithTheLastOne)
{
  Shape::destroyed = 0;
  {
    Handle<Shape> a(new Circle), b(new Circle);
    // c shares the second Circle with b and keeps it alive after a and b are cleared; it goes at
    // the end of the block, which makes the count 2.
    const Handle<Circle> c = b.cast<Circle>();
    a = *&a;
    EXPECT_EQ(Shape::destroyed, 0);
    // The first Circle loses its last handle here; the self-assignment above must not have
    // released it.
    a = b;
    EXPECT_EQ(Shape::destroyed, 1);
    a = b = Handle<Shape>();
    EXPECT_EQ(Shape::destroyed, 1);
  }
  EXPECT_EQ(Shape::destroyed, 2);
}

// A list that drops its own head: the next element has to survive the assignment that releases its owner.
struct Node
{
  Handle<Node> next;
  int value;
};
TEST(Handle, TakesTheOtherBeforeItReleasesItsOwn)
{
  Handle<Node> head(new Node{Handle<Node>(new Node{{}, 2}), 1});
  head = head->next;
  EXPECT_EQ(head->value, 2);
}

FATAL_TEST(Handle, RefusesAWrongCast, "You are trying to cast to a class you cannot cast to")
{
  Handle<Shape>(new Circle).cast<Square>();
}
} // namespace
