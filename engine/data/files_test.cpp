/*
 * Runs the file functions against a real folder in the system's temporary directory and checks
 * both content and names left behind. The process id in the folder's name keeps parallel runs
 * apart, and the fixture removes the folder after each test.
 */
#include "engine/data/files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

namespace tessel {
namespace {

class FilesTest : public testing::Test {
protected:
    FilesTest() { m_Root = std::filesystem::temp_directory_path() / ("nalvora-files-" + std::to_string(::getpid())); }
    ~FilesTest() override { Files::DeleteFolder(m_Root); }
    std::string m_Root;
};

TEST_F(FilesTest, WritesWholeFilesAndSaysWhyNot)
{
    const std::string path = m_Root + "/deep/er/a.txt";
    EXPECT_TRUE(Files::WriteAtomic(path, "one"));
    // The zero byte shows that lengths are kept, not ended at the first zero.
    EXPECT_TRUE(Files::WriteAtomic(path, std::string("two\0", 4)));
    EXPECT_EQ(Files::Read(path), std::string("two\0", 4));
    EXPECT_EQ(Files::Map(path)->Bytes(), std::string("two\0", 4));
    EXPECT_EQ(Files::List(m_Root), std::vector<std::string>{"deep/er/a.txt"}); // no temporary file is left
    std::string reason;
    EXPECT_FALSE(Files::WriteAtomic(path + "/b.txt", "x", &reason)); // its folder is a file
    EXPECT_NE(reason.find(path), std::string::npos);
    EXPECT_FALSE(Files::Read(m_Root + "/none", &reason));
    EXPECT_NE(reason.find("No such file"), std::string::npos);
    EXPECT_FALSE(Files::Read(m_Root)); // a folder
    EXPECT_TRUE(Files::WriteAtomic(path, ""));
    EXPECT_EQ(Files::Map(path)->Bytes(), "");
}

TEST_F(FilesTest, WhatEndedProcessesLeftUnfinishedIsDeleted)
{
    // far exceeds the present count of microseconds since 1970, about 1.7e15, so with the own
    // process id it passes for a file of this run.
    const std::string own = std::to_string(::getpid()), far = "99999999999999999";
    // Listed in sorted order, as List returns them. The last two resemble temporary names but lack
    // a process id or a number, so they must stay.
    const std::vector<std::string> kept{"a.txt", "b.txt." + own + "-" + far + ".new", "notes.new", "sub/a.1-b.new"};
    std::vector<std::string> all{"a.txt." + std::to_string(::getpid() + 1) + "-" + far + ".new",
                                 "sub/a.txt." + own + "-5.new"}; // an earlier run had the same number
    all.insert(all.end(), kept.begin(), kept.end());
    for (const std::string& name : all)
        ASSERT_TRUE(Files::WriteAtomic(m_Root + "/" + name, "x"));
    Files::DeleteUnfinished(m_Root);
    EXPECT_EQ(Files::List(m_Root), kept);
}

TEST(Files, SafeJoinNeverLeavesTheRoot)
{
    // The view of "a\0b" needs its length, or it would end at the zero byte.
    for (std::string_view bad :
         {std::string_view(""), std::string_view("/etc/passwd"), std::string_view(".."), std::string_view("a/../../b"),
          std::string_view("..\\b"), std::string_view("a\0b", 3), std::string_view("a/..")})
        EXPECT_FALSE(Files::SafeJoin("/root", bad)) << bad;
    EXPECT_EQ(Files::SafeJoin("/root", "a/b..c"), "/root/a/b..c");
    EXPECT_EQ(Files::SafeJoin("/root/", "..a"), "/root/..a");
}

} // namespace
} // namespace tessel
